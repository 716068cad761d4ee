import { type BlobFailureReason, failed } from '@vorn/gateway-api/blob-failure';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { isImageMime } from '@vorn/gateway-api/mime-types';
import type { BlobContent } from '../sources';
import type { BlobMetaState } from './blob-meta';

export type BlobRenderState =
  { kind: 'loading' } | { kind: 'image'; src: string } | { kind: 'file'; file: BlobMeta } | ReturnType<typeof failed>;

const REASONS = new Map<string, BlobFailureReason>([
  ['not-found', 'not-found'],
  ['permission-denied', 'unauthorized'],
]);

/** What a text shows for a stored file. Only images need the content. */
export function blobRenderState({ meta, failure }: BlobMetaState, content: BlobContent): BlobRenderState {
  if (failure) return failed(failure);
  if (!meta) return { kind: 'loading' };
  if (!isImageMime(meta.mimeType)) return { kind: 'file', file: meta };
  const { doc, isLoading, hasFailed } = content;
  if (doc?.kind === 'bytes') return { kind: 'image', src: doc.objectUrl };
  if (doc) return failed(REASONS.get(doc.reason) ?? 'unavailable');
  return isLoading || !hasFailed ? { kind: 'loading' } : failed('unavailable');
}
