import { type BlobFailureReason, failed } from '@vorn/gateway-api/blob-failure';
import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { isImageMime } from '@vorn/gateway-api/mime-types';
import type { ResourceSnapshot } from '../../store/files/file-store';
import type { UnavailableReason } from '../../store/files/outcomes';
import type { BlobMetaState } from './blob-meta';

export type BlobRenderState =
  { kind: 'loading' } | { kind: 'image'; src: string } | { kind: 'file'; file: BlobMeta } | ReturnType<typeof failed>;

const REASONS = new Map<UnavailableReason, BlobFailureReason>([
  ['not-found', 'not-found'],
  ['permission-denied', 'unauthorized'],
]);

/** What a text shows for a stored file. Only images need the content. */
export function blobRenderState({ meta, failure }: BlobMetaState, content: ResourceSnapshot): BlobRenderState {
  if (failure) return failed(failure);
  if (!meta) return { kind: 'loading' };
  if (!isImageMime(meta.mimeType)) return { kind: 'file', file: meta };
  const { doc, status, failure: contentFailure } = content;
  if (doc?.kind === 'bytes') return { kind: 'image', src: doc.objectUrl };
  if (doc?.kind === 'unavailable') return failed(REASONS.get(doc.reason) ?? 'unavailable');
  return contentFailure && status === 'idle' ? failed('unavailable') : { kind: 'loading' };
}
