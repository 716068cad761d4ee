import { lowercaseExtension } from '@vorn/gateway-api/mime-types';

const RASTER_IMAGE_MIMES: ReadonlySet<string> = new Set([
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/webp',
  'image/bmp',
  'image/x-icon',
  'image/avif',
]);
/** Of pictures of pixels that the window itself can draw. */
const DRAWN_RASTER_EXTS = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp', 'ico', 'avif'];
const BROWSER_RENDERABLE_EXTS: ReadonlySet<string> = new Set([...DRAWN_RASTER_EXTS, 'svg']);
const RASTER_IMAGE_EXTS: ReadonlySet<string> = new Set([...DRAWN_RASTER_EXTS, 'heic', 'heif']);
const PDF_MIME = 'application/pdf';

/** A larger PDF is described, and not loaded. */
export const MAX_PDF_PREVIEW_BYTES = 50 * 1024 * 1024;
/** How much of a text is read at a time. */
export const READ_WINDOW_LINES = 5000;
/** How much of a folder is listed at a time. */
export const LIST_PAGE_ENTRIES = 1000;

export const isRasterImageMime = (mime: string) => RASTER_IMAGE_MIMES.has(mime);
export const isPdfMime = (mime: string | null) => mime === PDF_MIME;
/** Whether the window itself can draw it. */
export const isBrowserRenderableImagePath = (path: string) => hasExtension(path, BROWSER_RENDERABLE_EXTS);
/** Whether it is a picture of pixels, also one that only other programs can draw. */
export const isRasterImagePath = (path: string) => hasExtension(path, RASTER_IMAGE_EXTS);

const hasExtension = (path: string, extensions: ReadonlySet<string>) => extensions.has(lowercaseExtension(path) ?? '');
