import { abortError } from './abort';
import { apiPath } from './api-path';
import { type BlobRef, BlobRefSchema } from './blobs';
import { type AttemptResponse, HttpError, restError } from './http-error';
import { buildRestRequest, callRaw, logAttempt, type RestConfig } from './rest-client';
import { classifyUploadRetry, UPLOAD_RETRY, withRetry } from './retry';

export const BLOBS_PATH = '/api/blobs';

interface BlobUpload {
  body: Uint8Array<ArrayBuffer> | Blob;
  mimeType: string;
  filename?: string;
  /** Bytes sent so far, and in all. A retry begins again at 0. */
  onProgress?(loaded: number, total: number): void;
  signal?: AbortSignal;
}

/**
 * Sends one upload as a POST. It resolves with whatever the gateway replies, and rejects when no reply comes or, with the
 * abort error, when the signal fires.
 */
export type BlobUploadPort = (
  attempt: Pick<BlobUpload, 'body' | 'onProgress' | 'signal'> & { url: string; headers: Record<string, string> },
) => Promise<AttemptResponse>;

export type BlobTransport = ReturnType<typeof createBlobTransport>;

/** Carries files to the gateway and back, without the REST client, which only sends and reads JSON. */
export function createBlobTransport(config: RestConfig, ports: { upload: BlobUploadPort }) {
  return {
    uploadBlob({ body, mimeType, filename, onProgress, signal }: BlobUpload): Promise<BlobRef> {
      const baseURL = config.baseURL();
      const send = async (attempt: number) => {
        const { url, headers } = await buildRestRequest(config, { baseURL, path: BLOBS_PATH });
        headers['Content-Type'] = mimeType;
        // A name can hold half of a character, which has no encoding.
        if (filename) headers['X-Filename'] = encodeURIComponent(filename.toWellFormed());
        if (signal?.aborted) throw abortError();
        const response = await logAttempt(
          config,
          { method: 'POST', url, attempt },
          () => ports.upload({ url, headers, body, onProgress, signal }),
          ({ header }) => header('x-trace-id'),
        );
        return readBlobRef(response);
      };
      return withRetry(send, {
        ...UPLOAD_RETRY,
        signal,
        classify: (error, attempt) => classifyUploadRetry(error, attempt, config.random),
        waitOnline: config.waitForOnline,
        clock: config.clock,
      });
    },

    async downloadBlob(blobId: string, signal?: AbortSignal) {
      const response = await callRaw(config, { method: 'GET', path: blobPath(blobId), signal });
      return {
        bytes: new Uint8Array(await response.arrayBuffer()),
        mimeType: response.headers.get('content-type') ?? 'application/octet-stream',
      };
    },

    /** Returns the address and headers for a view that fetches the file itself. */
    async blobDisplaySource(blobId: string) {
      return buildRestRequest(config, { path: blobPath(blobId) });
    },
  };
}

function blobPath(blobId: string) {
  return apiPath`/api/blobs/${blobId}`;
}

function readBlobRef(response: AttemptResponse): BlobRef {
  const { status, body, header } = response;
  if (status < 200 || status > 299) throw restError(response);
  const parsed = BlobRefSchema.safeParse(body);
  if (parsed.success) return parsed.data;
  const issues = parsed.error.issues.map(({ message }) => message).join('; ');
  const envelope = { code: 'INVALID_RESPONSE', message: `Invalid BlobRef response: ${issues}`, retryable: false };
  throw new HttpError(status, envelope, header('x-trace-id'));
}
