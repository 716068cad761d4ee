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

/** The pictures that must be converted before they are uploaded or shown. Systems often report their type wrongly. */
export const TRANSCODE_EXT_TO_MIME: ReadonlyMap<string, string> = new Map([
  ['heic', 'image/heic'],
  ['heif', 'image/heif'],
  ['svg', 'image/svg+xml'],
]);

export function isHeic(mime: string) {
  return /^image\/hei[cf](-sequence)?$/i.test(mime);
}

export function isSvg(mime: string) {
  return mime === 'image/svg+xml';
}

export function isImageMime(mime: string) {
  return mime.startsWith('image/');
}

/** Returns null for a name without an extension. */
export function lowercaseExtension(name: string): string | null {
  return /\.([a-z0-9]+)$/.exec(name.toLowerCase())?.[1] ?? null;
}

/** The type of a picture that must be converted, by its name; null for any other file. */
export function mimeFromImageExtension(filename: string): string | null {
  return TRANSCODE_EXT_TO_MIME.get(lowercaseExtension(filename) ?? '') ?? null;
}

export type BlobIconKind = 'image' | 'text' | 'archive' | 'file';

export function blobIconKind(mime: string): BlobIconKind {
  if (isImageMime(mime)) return 'image';
  if (mime.startsWith('text/') || mime === 'application/json' || mime === 'application/xml') return 'text';
  return /zip|tar|x-7z|x-rar|compress/.test(mime) ? 'archive' : 'file';
}

/** Besides all types that begin with "text/". `blobIconKind` has fewer, since it only chooses an icon. */
const TEXT_MIMES: ReadonlySet<string> = new Set([
  'application/json',
  'application/xml',
  'application/yaml',
  'application/x-yaml',
  'application/javascript',
  'application/x-sh',
]);

/** Whether a file of this type can be shown as text. */
export const isTextMime = (mime: string) => mime.startsWith('text/') || TEXT_MIMES.has(mime);
