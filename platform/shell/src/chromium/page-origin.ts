import type { Protocol } from 'devtools-protocol';
import type { ShellOptions } from '../shell';
import { type DevToolsSession, unlessGone } from './devtools';

type Header = Protocol.Fetch.HeaderEntry;

export interface PageOriginOptions
  extends Pick<ShellOptions, 'origin' | 'serve' | 'contentSecurityPolicy' | 'mayDraw'> {
  /** Features such as "camera" that no document may use. */
  deniedFeatures: string[];
  /** Whether a frame may load this document. Only the shell decides what its windows show. */
  mayLoad(frameId: string, url: string): Promise<boolean>;
}

/**
 * Serves the private origin, which exists only in this process. Also sets the application's security policy on every
 * document, whichever server it comes from.
 */
export async function servePageOrigin(browser: DevToolsSession, options: PageOriginOptions): Promise<void> {
  const { origin, serve, contentSecurityPolicy, mayLoad } = options;

  const policyHeader = { name: 'Content-Security-Policy', value: contentSecurityPolicy };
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
    const { requestId, request, resourceType, responseStatusCode } = paused;
    if (responseStatusCode !== undefined || paused.responseErrorReason !== undefined) {
      return resourceType === 'Image' ? checkPicture(paused) : replacePolicy(paused);
    }
    if (resourceType === 'Document' && !(await mayLoad(paused.frameId, request.url))) {
      return browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    const url = new URL(request.url);
    if (url.origin !== origin) return browser.send('Fetch.continueRequest', { requestId });
    url.pathname = url.pathname.replace(/;\d+$/, ''); // the number of a further window
    const response = await serve({ url, method: request.method, headers: request.headers }).catch((error: unknown) => {
      console.error(`[shell] ${url.pathname} could not be served:`, error);
      return { status: 500, headers: {}, body: new Uint8Array() };
    });
    const { buffer, byteOffset, byteLength } = response.body;
    return browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [
        ...withoutPolicy(Object.entries(response.headers).map(([name, value]) => ({ name, value }))),
        policyHeader,
        ...(resourceType === 'Document' ? documentHeaders : []),
      ],
      body: Buffer.from(buffer, byteOffset, byteLength).toString('base64'),
    });
  }

  /**
   * Replaces the policy of a server's response. The response has to be sent again as a whole: with changed headers
   * alone, the browser would keep the server's policy.
   */
  async function replacePolicy(paused: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { requestId, responseStatusCode = 0, responseHeaders = [] } = paused;
    const isRedirect = responseStatusCode >= 300 && responseStatusCode < 400;
    if (paused.responseErrorReason || isRedirect) return browser.send('Fetch.continueRequest', { requestId });
    const { body, base64Encoded } = await browser.send('Fetch.getResponseBody', { requestId });
    return browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: responseStatusCode,
      responseHeaders: [...withoutPolicy(responseHeaders), policyHeader, ...documentHeaders],
      body: base64Encoded ? body : Buffer.from(body).toString('base64'),
    });
  }

  async function checkPicture({
    requestId,
    responseStatusCode,
    responseHeaders = [],
  }: Protocol.Fetch.RequestPausedEvent) {
    const isSvg = responseHeaders.some(({ name, value }) => /^content-type$/i.test(name) && /svg/i.test(value));
    if (isSvg && responseStatusCode === 200) {
      const { body, base64Encoded } = await browser.send('Fetch.getResponseBody', { requestId });
      if (!options.mayDraw(base64Encoded ? Buffer.from(body, 'base64').toString() : body)) {
        return browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      }
    }
    return browser.send('Fetch.continueRequest', { requestId });
  }

  browser.on('Fetch.requestPaused', (paused) => unlessGone(answer(paused)));
  await browser.send('Fetch.enable', {
    patterns: [
      { urlPattern: `${origin}/*` },
      { urlPattern: '*', resourceType: 'Document' },
      { urlPattern: '*', resourceType: 'Document', requestStage: 'Response' },
      { urlPattern: 'http*', resourceType: 'Image', requestStage: 'Response' },
    ],
  });
}

function withoutPolicy(headers: Header[]): Header[] {
  return headers.filter(({ name }) => name.toLowerCase() !== 'content-security-policy');
}
