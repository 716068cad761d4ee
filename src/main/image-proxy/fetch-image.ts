import type { IncomingMessage } from 'node:http';
import { gunzipSync } from 'node:zlib';
import { type OpenOptions, openOutside } from './open-outside';

/** Limits the time for one image, its body included. */
const TIMEOUT_MS = 5000;
const MAX_REDIRECTS = 5;

export interface ImageRequest {
  maxBytes: number;
  headers?: Record<string, string>;
}

/**
 * Returns the image as a data URL, or null if it can't be loaded for any reason. Only images made of pixels are loaded:
 * a small SVG can freeze the window that draws it.
 */
export async function fetchImage(
  url: string,
  { maxBytes, headers }: ImageRequest,
  { open = openOutside, timeoutMs = TIMEOUT_MS } = {},
): Promise<string | null> {
  const signal = AbortSignal.timeout(timeoutMs);
  try {
    const response = await follow(new URL(url), { headers, signal }, open);
    try {
      const type = response.headers['content-type'];
      if (statusClass(response) !== 2 || !type?.startsWith('image/') || /svg/i.test(type)) return null;
      const pieces: Uint8Array[] = [];
      let length = 0;
      for await (const piece of response) {
        length += piece.length;
        if (length > maxBytes) return null;
        pieces.push(piece);
      }
      signal.throwIfAborted(); // an aborted body without a length looks complete
      const sent = Buffer.concat(pieces);
      const isZipped = response.headers['content-encoding'] === 'gzip'; // some servers compress without being asked
      const image = isZipped ? gunzipSync(sent, { maxOutputLength: maxBytes }) : sent;
      return image.length > 0 ? `data:${type};base64,${image.toString('base64')}` : null;
    } finally {
      response.destroy(); // stops a body that was not read to its end
    }
  } catch {
    return null;
  }
}

async function follow(start: URL, options: OpenOptions, open: typeof openOutside) {
  let url = start;
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    if (url.protocol !== 'https:') throw new Error(`${url.protocol} is not safe`);
    const response = await open(url, options);
    const { location } = response.headers;
    if (!location || statusClass(response) !== 3) return response;
    response.destroy();
    url = new URL(location, url);
  }
  throw new Error('Redirected too often');
}

const statusClass = ({ statusCode = 0 }: IncomingMessage) => Math.floor(statusCode / 100);
