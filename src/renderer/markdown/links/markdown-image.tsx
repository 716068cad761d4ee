import { createContext } from 'react';

/** Whether images of other sites may be loaded. */
export const ExternalImagesContext = createContext(false);

export function MarkdownImage({ alt }: { src: string | undefined; alt: string | undefined }) {
  return alt;
}
