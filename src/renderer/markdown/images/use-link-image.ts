import { useMarkdownSources } from '../../store/markdown-context';
import { useRemoteImage } from './remote-images';

/** The picture that a page gives for itself, as a data URL; null while there is none. */
export function useLinkImage(url: string | null | undefined): string | null {
  return useRemoteImage(url || null, useMarkdownSources().getLinkImage);
}
