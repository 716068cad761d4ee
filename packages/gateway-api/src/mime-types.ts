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
