import type { Citable } from '@vorn/client-core/integrations/references-slice';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { createContext, useContext } from 'react';
import { EMPTY_SNAPSHOT, type ResourceSnapshot } from './files/file-store';

/** Where text gets what it does not hold itself. The application, the gallery and tests each have their own. */
export interface MarkdownSources {
  /** Returns what is known of the tokens, and asks for the rest. Null: the token stands for nothing. */
  useReferences(tokens: readonly string[]): ReadonlyMap<string, Citable | null>;
  /** Loads what the side panel will show of a reference. */
  warmReference(token: string): void;
  fetchBlobMeta(blobId: string): Promise<BlobMeta>;
  /** Loads the file for as long as it is used; null asks for nothing. */
  useBlobContent(blobId: string | null): ResourceSnapshot;
  /** Both return a data URL, or null when there is no image. */
  getFavicon(host: string): Promise<string | null>;
  getLinkImage(url: string): Promise<string | null>;
}

const NO_REFERENCES = new Map<string, Citable>();

/** For texts outside of a session: there is nothing to get. */
export const nowhere: MarkdownSources = {
  useReferences: () => NO_REFERENCES,
  warmReference() {},
  fetchBlobMeta: () => Promise.reject(new Error('There are no stored files here.')),
  useBlobContent: () => EMPTY_SNAPSHOT,
  getFavicon: async () => null,
  getLinkImage: async () => null,
};

export const MarkdownSourcesContext = createContext(nowhere);

export const useMarkdownSources = () => useContext(MarkdownSourcesContext);
