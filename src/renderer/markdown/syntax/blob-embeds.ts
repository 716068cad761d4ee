import { BLOB_MARKER_SOURCE } from '@vorn/gateway-api/markers';
import type { Root } from 'mdast';
import { replaceMarkers } from './replace-markers';

export const BLOB_EMBED_PREFIX = 'blob-embed:';

export function remarkBlobEmbeds() {
  return (tree: Root) =>
    replaceMarkers(tree, {
      opening: '⟦blob:',
      pattern: new RegExp(BLOB_MARKER_SOURCE, 'g'),
      link: (blobId) => ({ url: BLOB_EMBED_PREFIX + blobId.toLowerCase() }),
    });
}
