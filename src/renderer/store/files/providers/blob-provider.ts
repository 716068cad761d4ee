/*
 * Turns a download by id into an outcome. The download function is passed in, and what it throws
 * comes back as an outcome.
 */
import type { BlobTransport } from '@vorn/gateway-api/blob-transport';
import { statusOf } from '@vorn/gateway-api/http-error';
import type { BlobResourceRef } from '../resource-ref';
import type { ResourceProvider } from './provider';

/** Reads files that the gateway keeps. They never change, so a file's id is also its token. */
export const createBlobProvider = (download: BlobTransport['downloadBlob']): ResourceProvider<BlobResourceRef> => ({
  async read({ id }, { ifNoneMatch, signal } = {}) {
    // The content for an id is fixed, so a caller that already knows the id is answered without a
    // download.
    if (ifNoneMatch === id) return { kind: 'unchanged', token: id };
    try {
      const { bytes, mimeType } = await download(id, signal);
      return { kind: 'bytes', blob: new Blob([bytes], { type: mimeType }), mimeType, token: id };
    } catch (error) {
      // Only a 404 is final. Any other error, also an aborted download, counts as unreachable,
      // which can be retried.
      return statusOf(error) === 404
        ? { kind: 'unavailable', reason: 'not-found' }
        : { kind: 'failure', reason: 'unreachable' };
    }
  },
  list: async () => ({ kind: 'unavailable', reason: 'not-a-directory' }),
});
