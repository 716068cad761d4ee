/** The private origin of the pages: nothing but the application itself answers it. */
export const UI_ORIGIN = 'https://ui.vorn.invalid';

export const LOCAL_IMAGE_PATH = '/local-image';

/** Returns the address at which a page can load an image file of this machine. Pages may not load `file:` addresses. */
export function localImageURL(absolutePath: string): string {
  return `${UI_ORIGIN}${LOCAL_IMAGE_PATH}?path=${encodeURIComponent(absolutePath.toWellFormed())}`;
}
