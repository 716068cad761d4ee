const RASTER_IMAGE_MIMES: ReadonlySet<string> = new Set([
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/webp',
  'image/bmp',
  'image/x-icon',
  'image/avif',
]);
const RASTER_IMAGE_EXTS = /\.(png|jpe?g|gif|webp|bmp|ico|avif|heic|heif)$/i;
const BROWSER_RENDERABLE_EXTS = /\.(png|jpe?g|gif|webp|bmp|ico|avif|svg)$/i;
export const PDF_MIME = 'application/pdf';

/** The size of the largest PDF whose pages are shown. Larger ones are shown only as a card, with their name. */
export const MAX_PDF_PREVIEW_BYTES = 50 * 1024 * 1024;

export const isPdfMime = (mime: string | null) => mime === PDF_MIME;
export const isRasterImageMime = (mime: string) => RASTER_IMAGE_MIMES.has(mime);
/** Whether the file's name ends like that of a raster image. Image viewers read more formats than a page does. */
export const isRasterImagePath = (path: string) => RASTER_IMAGE_EXTS.test(path);
/** Whether the file's name ends like that of an image that a page can show. */
export const isBrowserRenderableImagePath = (path: string) => BROWSER_RENDERABLE_EXTS.test(path);
