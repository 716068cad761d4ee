/** The private origin of the pages: nothing but the application itself answers it. */
export const UI_ORIGIN = 'https://ui.vorn.invalid';

export const LOCAL_IMAGE_PATH = '/local-image';

/** Where a page finds an image file of this machine: it may not load file addresses. */
export function localImageURL(absolutePath: string): string {
  return `${UI_ORIGIN}${LOCAL_IMAGE_PATH}?path=${encodeURIComponent(absolutePath.toWellFormed())}`;
}

/** Whether a file is called like a picture that a page can show. */
export function isBrowserRenderableImagePath(path: string): boolean {
  return /\.(png|jpe?g|gif|webp|bmp|ico|avif|svg)$/i.test(path);
}

/** Whether a file is called like a picture of pixels; image viewers read more formats than a page does. */
export function isRasterImagePath(path: string): boolean {
  return /\.(png|jpe?g|gif|webp|bmp|ico|avif|heic|heif)$/i.test(path);
}
