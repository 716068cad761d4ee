import { lookup } from 'node:dns';
import { get as getHttp, type IncomingMessage, type OutgoingHttpHeaders } from 'node:http';
import { get as getHttps } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';

/** For one image, all redirects and the body included. */
const TIMEOUT_MS = 5000;
const MAX_REDIRECTS = 20;

export interface ImageRequest {
  maxBytes: number;
  headers?: OutgoingHttpHeaders;
  /** Asked for every IP address on the way, those of redirects included. */
  mayConnect(address: string): boolean;
}

/** Answers a data URL, or null when there is no image to be had, for whatever reason. */
export async function fetchImage(url: string, request: ImageRequest, timeoutMs = TIMEOUT_MS): Promise<string | null> {
  try {
    const response = await follow(url, request, AbortSignal.timeout(timeoutMs));
    const { 'content-type': type, 'content-encoding': encoding = 'identity' } = response.headers;
    const body =
      response.statusCode?.toString().startsWith('2') && type?.startsWith('image/') && encoding === 'identity'
        ? await readBody(response, request.maxBytes)
        : null;
    response.destroy();
    return body?.length ? `data:${type};base64,${body.toString('base64')}` : null;
  } catch {
    return null;
  }
}

/**
 * `fetch` would leave no say in which addresses a name and its redirects lead to, and asking for them beforehand proves
 * nothing: a name may have another address a moment later.
 */
async function follow(start: string, request: ImageRequest, signal: AbortSignal): Promise<IncomingMessage> {
  let url = new URL(start);
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const response = await get(url, request, signal);
    const { location } = response.headers;
    if (!location || !response.statusCode?.toString().startsWith('3')) return response;
    response.destroy();
    url = new URL(location, url);
  }
  throw new Error('Too many redirects');
}

function get(url: URL, { headers, mayConnect }: ImageRequest, signal: AbortSignal): Promise<IncomingMessage> {
  const host = url.hostname.replace(/^\[|\]$/g, '');
  if (isIP(host) && !mayConnect(host)) throw new Error(`${host} may not be asked`); // it is never looked up
  const options = {
    headers: { ...headers, 'Accept-Encoding': 'identity' },
    agent: false, // a connection that was kept open would serve without a look at its address
    lookup: lookupAmong(mayConnect),
    signal,
  };
  const send = url.protocol === 'https:' ? getHttps : getHttp;
  return new Promise((resolve, reject) => {
    send(url, options, resolve).on('error', reject);
  });
}

function lookupAmong(mayConnect: ImageRequest['mayConnect']): LookupFunction {
  return (host, options, callback) => {
    lookup(host, { ...options, all: true }, (error, found) => {
      if (error) return callback(error, []);
      const addresses = found.filter(({ address }) => mayConnect(address));
      const [first] = addresses;
      if (!first) callback(new Error(`${host} may not be asked`), []);
      else if (options.all) callback(null, addresses);
      else callback(null, first.address, first.family);
    });
  };
}

/** Null for a body that is longer; the rest of it is not read. */
async function readBody(response: IncomingMessage, maxBytes: number): Promise<Buffer | null> {
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of response) {
    length += piece.length;
    if (length > maxBytes) return null;
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}
