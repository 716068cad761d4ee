import { statusOf } from '@vorn/gateway-api/http-error';
import { useCallback, useSyncExternalStore } from 'react';
import { type BlobContent, NO_BLOB } from '../sources';

type Download = (blobId: string, signal: AbortSignal) => Promise<{ bytes: BlobPart; mimeType: string }>;

interface Entry {
  content: BlobContent;
  /** One for each holder of the file. */
  listeners: Set<() => void>;
  /** Aborted when the last holder lets go. */
  release: AbortController;
}

type BlobContents = ReturnType<typeof createBlobContents>;

/** Loads a file once for all its holders, and frees it when the last one lets go. */
export function createBlobContents(download: Download) {
  const entries = new Map<string, Entry>();

  function show(entry: Entry, content: BlobContent) {
    entry.content = content;
    for (const listener of entry.listeners) listener();
  }

  async function load(blobId: string, entry: Entry) {
    const { signal } = entry.release;
    show(entry, { ...entry.content, isLoading: true });
    try {
      const { bytes, mimeType } = await download(blobId, signal);
      if (signal.aborted) return;
      const objectUrl = URL.createObjectURL(new Blob([bytes], { type: mimeType }));
      signal.addEventListener('abort', () => URL.revokeObjectURL(objectUrl));
      show(entry, { doc: { kind: 'bytes', objectUrl, mimeType }, isLoading: false, hasFailed: false });
    } catch (error) {
      const doc = statusOf(error) === 404 ? ({ kind: 'unavailable', reason: 'not-found' } as const) : null;
      show(entry, { doc, isLoading: false, hasFailed: true });
    }
  }

  /** Calls the listener at every change. Returns what lets go of the file. */
  function hold(blobId: string, listener: () => void) {
    const entry = entries.get(blobId) ?? { content: NO_BLOB, listeners: new Set(), release: new AbortController() };
    entries.set(blobId, entry);
    entry.listeners.add(listener);
    const { doc, isLoading } = entry.content;
    if (doc?.kind !== 'bytes' && !isLoading) void load(blobId, entry);
    return () => {
      entry.listeners.delete(listener);
      if (entry.listeners.size > 0) return;
      entries.delete(blobId);
      entry.release.abort();
    };
  }

  return { hold, get: (blobId: string) => entries.get(blobId)?.content ?? NO_BLOB };
}

/** Holds the file for as long as the view is mounted. Null holds none. */
export function useHeldBlob({ hold, get }: BlobContents, blobId: string | null): BlobContent {
  const subscribe = useCallback(
    (listener: () => void) => (blobId === null ? () => {} : hold(blobId, listener)),
    [hold, blobId],
  );
  return useSyncExternalStore(subscribe, () => (blobId === null ? NO_BLOB : get(blobId)));
}
