import { type BlobFailureReason, blobFailureFromError } from '@vorn/gateway-api/blob-failure';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { useEffect, useState } from 'react';
import { useMarkdownSources } from '../../store/markdown-context';

/** Both null while the answer is awaited. */
export interface BlobMetaState {
  meta: BlobMeta | null;
  failure: BlobFailureReason | null;
}

type FetchMeta = (blobId: string) => Promise<BlobMeta>;

/**
 * The answers of each `fetchBlobMeta`, or their promises, by blob id. Each session has a function of its own, so the
 * next user finds nothing of these files.
 */
const answersOf = new WeakMap<FetchMeta, Map<string, BlobMeta | Promise<BlobMeta>>>();

function answersFor(fetchMeta: FetchMeta) {
  const answers = answersOf.get(fetchMeta) ?? new Map<string, BlobMeta | Promise<BlobMeta>>();
  answersOf.set(fetchMeta, answers);
  return answers;
}

async function loadBlobMeta(blobId: string, fetchMeta: FetchMeta): Promise<BlobMeta> {
  const answers = answersFor(fetchMeta);
  const known = answers.get(blobId);
  if (known) return known;
  const request = fetchMeta(blobId);
  answers.set(blobId, request);
  try {
    const meta = await request;
    answers.set(blobId, meta);
    return meta;
  } catch (error) {
    answers.delete(blobId);
    throw error;
  }
}

/**
 * Returns what the gateway tells of a stored file; it isn't asked for a null id. Failures are not cached: the next view
 * asks again.
 */
export function useBlobMeta(blobId: string | null): BlobMetaState {
  const { fetchBlobMeta } = useMarkdownSources();
  const begin = () => {
    const known = blobId && answersFor(fetchBlobMeta).get(blobId);
    return { blobId, meta: known && !(known instanceof Promise) ? known : null, failure: null };
  };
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
