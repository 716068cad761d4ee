import type { Citable } from '@vorn/client-core/integrations/references-slice';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { createContext, useContext } from 'react';
import { EMPTY_SNAPSHOT, type ResourceSnapshot } from './files/file-store';

/** Gives text what it refers to but doesn't contain. The application, the gallery and tests each have their own sources. */
export interface MarkdownSources {
  /** Returns what is known of the tokens, and requests the rest. Null means that the token refers to nothing. */
  useReferences(tokens: readonly string[]): ReadonlyMap<string, Citable | null>;
  /** Loads what the side panel will show of a reference. */
  warmReference(token: string): void;
  fetchBlobMeta(blobId: string): Promise<BlobMeta>;
  /** Returns the file's content, and keeps it loaded while it is used. Null requests nothing. */
  useBlobContent(blobId: string | null): ResourceSnapshot;
  /** Both return a data URL, or null when there is no image. */
  getFavicon(host: string): Promise<string | null>;
  getLinkImage(url: string): Promise<string | null>;
}

const NO_REFERENCES = new Map<string, Citable>();

/** For texts outside of a session, which have no sources. */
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
