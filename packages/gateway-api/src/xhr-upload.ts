import { abortError } from './abort';
import type { BlobUploadPort } from './blob-transport';
import { parseJson } from './http-error';

/** The page's upload port: `fetch` cannot tell how much of a body has been sent. */
export const xhrUpload: BlobUploadPort = ({ url, headers, body, onProgress, signal }) =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const abort = () => request.abort();
    const reportProgress = ({ lengthComputable, loaded, total }: ProgressEvent) => {
      if (lengthComputable) onProgress?.(loaded, total);
    };
    request.open('POST', url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onloadstart = reportProgress;
    request.upload.onprogress = reportProgress;
    request.onload = () =>
      resolve({
        status: request.status,
        body: parseJson(request.responseText),
        header: (name) => request.getResponseHeader(name),
      });
    // The browser aborts a request, too, when it loses all its connections.
    request.onerror = request.onabort = () => reject(signal?.aborted ? abortError() : new Error('Network error'));
    request.onloadend = () => signal?.removeEventListener('abort', abort);
    signal?.addEventListener('abort', abort);
    request.send(body);
  });
