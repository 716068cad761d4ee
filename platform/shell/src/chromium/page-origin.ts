import type { Protocol } from 'devtools-protocol';
import type { ShellOptions } from '../shell';
import { type DevToolsSession, unlessGone } from './devtools';

type Header = Protocol.Fetch.HeaderEntry;

export interface PageOriginOptions
  extends Pick<ShellOptions, 'origin' | 'serve' | 'contentSecurityPolicy' | 'drawingFrames'> {
  /** Features such as "camera" that no document may use. */
  deniedFeatures: string[];
  /** Whether a frame may load this document. Only the shell decides what its windows show. */
  mayLoad(frameId: string, url: string): Promise<boolean>;
  /** Returns an SVG that the page can show in place of one that anybody may have made, if there is one. Both in base64. */
  drawSvg(frameId: string, url: string, svg: string): Promise<string | undefined>;
}

/**
 * Serves the private origins, which exist only in this process. Also sets the application's security policy on every
 * document, whichever server it comes from.
 */
export async function servePageOrigin(browser: DevToolsSession, options: PageOriginOptions): Promise<void> {
  const { origin, drawingFrames, serve, mayLoad, drawSvg } = options;

  const policyOf = (url: string): Header => ({
    name: 'Content-Security-Policy',
    value: (isDrawingFrame(drawingFrames, url) ? drawingFrames : options).contentSecurityPolicy,
  });
  const documentHeaders: Header[] = [
    // A second policy beside the first. Without "allow-popups", pages can't open windows.
    // (Chromium warns that "an iframe" could escape this sandbox. That takes a parent page of the same origin, and
    // there is none.)
    {
      name: 'Content-Security-Policy',
      value: 'sandbox allow-same-origin allow-scripts allow-forms allow-modals allow-downloads',
    },
    { name: 'Permissions-Policy', value: options.deniedFeatures.map((name) => `${name}=()`).join(', ') },
  ];

  async function answer(paused: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { requestId, frameId, request, resourceType } = paused;
    if (paused.responseStatusCode !== undefined || paused.responseErrorReason !== undefined) return answered(paused);
    const url = new URL(request.url);
    const isFrame = isDrawingFrame(drawingFrames, request.url);
    if (resourceType === 'Document' && !isFrame && !(await mayLoad(frameId, request.url))) {
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    if (url.origin !== origin && !isFrame) return browser.send('Fetch.continueRequest', { requestId });
    url.pathname = url.pathname.replace(/;\d+$/, ''); // the number of a further window
    const { status, headers, body, isForeign } = await serve({
      url,
      method: request.method,
      headers: request.headers,
    }).catch((error: unknown) => {
      console.error(`[shell] ${url.pathname} could not be served:`, error);
      return { status: 500, headers: {}, body: new Uint8Array(), isForeign: false };
    });
    const responseHeaders = Object.entries(headers).map(([name, value]) => ({ name, value }));
    if (isForeign && hasType(responseHeaders, 'svg')) return replaceDrawing(paused, body);
    return respond(paused, status, responseHeaders, body);
  }

  /** Handles what a server has answered. It has to be sent on as a whole: changed headers alone have no effect. */
  async function answered(paused: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { requestId, responseStatusCode = 0, responseHeaders = [] } = paused;
    const isRedirect = responseStatusCode >= 300 && responseStatusCode < 400;
    const isImage = paused.resourceType === 'Image';
    if (isImage && hasType(responseHeaders, 'multipart')) {
      // An SVG could be among its parts, and it may never end.
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    }
    const isKept = isImage && !hasType(responseHeaders, 'svg');
    if (paused.responseErrorReason || isRedirect || isKept) {
      return browser.send('Fetch.continueRequest', { requestId });
    }
    const response = await browser.send('Fetch.getResponseBody', { requestId });
    const body = Buffer.from(response.body, response.base64Encoded ? 'base64' : 'utf8');
    if (isImage) return replaceDrawing(paused, body);
    return respond(paused, responseStatusCode, responseHeaders, body);
  }

  /** Anybody may have made the drawing, and a few bytes can keep the browser busy for hours. */
  async function replaceDrawing({ requestId, frameId, request }: Protocol.Fetch.RequestPausedEvent, svg: Uint8Array) {
    const drawn = await drawSvg(frameId, request.url, base64(svg));
    if (!drawn) return browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    return browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [{ name: 'Content-Type', value: SVG }],
      body: drawn,
    });
  }

  function respond(
    { requestId, request, resourceType }: Protocol.Fetch.RequestPausedEvent,
    responseCode: number,
    headers: Header[],
    body: Uint8Array,
  ): Promise<void> {
    const responseHeaders = [
      ...headers.filter(({ name }) => name.toLowerCase() !== 'content-security-policy'),
      policyOf(request.url),
      ...(resourceType === 'Document' ? documentHeaders : []),
    ];
    return browser.send('Fetch.fulfillRequest', { requestId, responseCode, responseHeaders, body: base64(body) });
  }

  browser.on('Fetch.requestPaused', (paused) => unlessGone(answer(paused)));
  await browser.send('Fetch.enable', {
    patterns: [
      { urlPattern: `${origin}/*` },
      { urlPattern: `${drawingFrames.origin}/*` },
      { urlPattern: '*', resourceType: 'Document' },
      { urlPattern: '*', resourceType: 'Document', requestStage: 'Response' },
      { urlPattern: 'http*', resourceType: 'Image', requestStage: 'Response' },
    ],
  });
}

export function isDrawingFrame({ origin }: ShellOptions['drawingFrames'], url: string): boolean {
  const [start = '', end = ''] = origin.split('*');
  const { origin: actual } = new URL(url);
  return actual.startsWith(start) && actual.endsWith(end);
}

const SVG = 'image/svg+xml';

const hasType = (headers: Header[], type: string) =>
  headers.some(({ name, value }) => name.toLowerCase() === 'content-type' && value.toLowerCase().includes(type));

const base64 = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  Buffer.from(buffer, byteOffset, byteLength).toString('base64');
