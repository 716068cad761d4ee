import { once } from 'node:events';
import type { FetchFile } from '../shell';
import { type DevToolsConnection, unlessGone } from './devtools';

/** Longer pieces would keep the browser busy for too long at once, and all windows with it. */
const PIECE_BYTES = 256 * 1024;

/**
 * Opens a hidden page that loads files from any server, as the browser's settings for proxies say. Pages of windows may
 * connect only to the gateways. It stays when all windows have closed.
 */
export async function openFileLoader(devTools: DevToolsConnection) {
  const { browser } = devTools;
  const { targetId: frameId } = await browser.send('Target.createTarget', { url: 'about:blank', hidden: true });
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId: frameId, flatten: true });
  const page = devTools.session(sessionId);

  async function request(url: URL) {
    const options = { disableCache: true, includeCredentials: false };
    const { resource } = await page.send('Network.loadNetworkResource', { frameId, url: url.href, options });
    const { stream: handle, netErrorName } = resource;
    if (!handle) throw new Error(`${url} could not be loaded: ${netErrorName}`);
    const body = new ReadableStream({
      async pull(controller) {
        const { data, base64Encoded, eof } = await page.send('IO.read', { handle, size: PIECE_BYTES });
        controller.enqueue(Buffer.from(data, base64Encoded ? 'base64' : 'utf8'));
        if (!eof) return;
        controller.close();
        unlessGone(page.send('IO.close', { handle }));
      },
    });
    return new Response(body);
  }

  const load: FetchFile = (url, { signal }) => {
    const answered = new AbortController();
    const stopped = once(signal, 'abort', { signal: answered.signal }).then(() => Promise.reject(signal.reason));
    return Promise.race([request(url), stopped]).finally(() => answered.abort());
  };
  return { load, close: () => unlessGone(browser.send('Target.closeTarget', { targetId: frameId })) };
}
