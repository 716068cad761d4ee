/** The picture that a page gives for itself, as a data URL; null while there is none. */
export function useLinkImage(_url: string | null | undefined): string | null {
  return null;
}
