import { type BlobFailureReason, blobFailureFromError } from '@vorn/gateway-api/blob-failure';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { useEffect, useState } from 'react';
import { useMarkdownSources } from '../sources';

/** Both null while the answer is awaited. */
export interface BlobMetaState {
  meta: BlobMeta | null;
  failure: BlobFailureReason | null;
}

type FetchMeta = (blobId: string) => Promise<BlobMeta>;

const cache = new Map<string, BlobMeta>();
const inFlight = new Map<string, Promise<BlobMeta>>();

/** To be called when a session ends: the next user may not see these files. */
export function forgetBlobMeta() {
  cache.clear();
  inFlight.clear();
}

function loadBlobMeta(blobId: string, fetchMeta: FetchMeta): Promise<BlobMeta> {
  const known = cache.get(blobId);
  if (known) return Promise.resolve(known);
  const current = inFlight.get(blobId);
  if (current) return current;
  const isCurrent = () => inFlight.get(blobId) === request;
  const request = fetchMeta(blobId)
    .then((meta) => {
      if (isCurrent()) cache.set(blobId, meta);
      return meta;
    })
    .finally(() => isCurrent() && inFlight.delete(blobId));
  inFlight.set(blobId, request);
  return request;
}

/**
 * Returns what is known of a stored file, which it asks for; null asks for nothing. Failures are not cached: the next
 * view asks again.
 */
export function useBlobMeta(blobId: string | null): BlobMetaState {
  const { fetchBlobMeta } = useMarkdownSources();
  const begin = () => ({ blobId, meta: (blobId && cache.get(blobId)) || null, failure: null });
  const [state, setState] = useState<BlobMetaState & { blobId: string | null }>(begin);
  if (state.blobId !== blobId) setState(begin);
  useEffect(() => {
    if (blobId === null) return;
    let isWanted = true;
    loadBlobMeta(blobId, fetchBlobMeta).then(
      (meta) => isWanted && setState((now) => (now.meta === meta ? now : { blobId, meta, failure: null })),
      (error) => isWanted && setState({ blobId, meta: null, failure: blobFailureFromError(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [blobId, fetchBlobMeta]);
  return state;
}
