/// <reference path="../raw-text.d.ts" />
import { randomUUID } from 'node:crypto';
import { unlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import keyNamesSource from '../page/key-names.js?raw';
import menuSource from '../page/menu.js?raw';
import menuBarStyle from '../page/menu-bar.css?raw';
import menuBarSource from '../page/menu-bar.js?raw';
import portSource from '../page/port.js?raw';
import watchSource from '../page/window-watch.js?raw';
import type { DevToolsSession } from './devtools';
import type { MainMessage, PageMessage } from './messages';

/** The name of both ends of the bridge in this run. It is random, so no page or data can contain it beforehand. */
export const BRIDGE = `vorn-${randomUUID()}`;

/** Longer texts are sent as bytes, since the browser is slow with them. */
const LONG_TEXT = 64 * 1024;

type PageCall = Extract<PageMessage, { channel: string }>;

const RECEIVER = `globalThis[${JSON.stringify(BRIDGE)}]`;

/** Returns a script that runs in every frame before the page's own code. It leaves a bridge only in the top frame. */
export function pageScript(bridgeScript: string): string {
  return `(() => {
const post = ${RECEIVER};
delete ${RECEIVER};
if (window !== window.top) return;
${portSource}
${keyNamesSource}
${menuBarSource}
${menuSource}
${watchSource}
const { port, raise, receiver } = createPort(post, ${JSON.stringify(BRIDGE)});
Object.defineProperty(globalThis, ${JSON.stringify(BRIDGE)}, { value: receiver });
serveMenu(port, raise, ${JSON.stringify(menuBarStyle)});
watchWindow(port);
(${bridgeScript}
)(port);
})()`;
}

/**
 * The main process's end of the bridge to one document. It ends when the document is reloaded or crashes. Pending
 * answers are then dropped, so that none reaches the next document.
 */
export class PageLink {
  private readonly arriving = new Map<number, Buffer[]>();
  private lastBytes = 0;

  constructor(
    private readonly session: DevToolsSession,
    /** The number by which the protocol knows the page's script context. */
    readonly context: number,
    private readonly uniqueContextId: string,
    private readonly folder: string,
  ) {}

  /** Reads a text from the page. Returns the message that it completes, if any. */
  read(text: string): PageCall | null {
    const withBytes = text.includes(BRIDGE) ? (_key: string, value: unknown) => this.withBytes(value) : undefined;
    const message: PageMessage = JSON.parse(text, withBytes);
    if (message.type === 'long') return this.read(Buffer.from(message.text).toString());
    if (message.type !== 'piece') return message;
    const pieces = this.arriving.get(message.id) ?? [];
    this.arriving.set(message.id, pieces);
    pieces.push(Buffer.from(message.data, 'base64'));
    return null;
  }

  private withBytes(value: unknown): unknown {
    const id = (value as Record<string, number> | null)?.[BRIDGE];
    if (id === undefined) return value;
    const pieces = this.arriving.get(id) ?? [];
    this.arriving.delete(id);
    return Buffer.concat(pieces);
  }

  /** Sends a message. Short ones arrive in order, but overtake those with bytes or a long text. */
  async tell(message: MainMessage): Promise<void> {
    const deliveries: Promise<void>[] = [];
    const value = replaceBytes(message, (bytes) => {
      const id = ++this.lastBytes;
      deliveries.push(this.deliverBytes(id, bytes));
      return { [BRIDGE]: id };
    });
    if (deliveries.length > 0) await Promise.all(deliveries);
    const text = JSON.stringify(value);
    if (text.length > LONG_TEXT) return this.tell({ type: 'long', text: Buffer.from(text) });
    await this.evaluate(`${RECEIVER}.receive(${JSON.stringify(text)})`);
  }

  /**
   * Sends bytes through a file on the disk and a file input. The protocol would carry them as text, which is several
   * times slower.
   */
  private async deliverBytes(id: number, bytes: Uint8Array): Promise<void> {
    const path = join(this.folder, randomUUID());
    await writeFile(path, bytes, { mode: 0o600 });
    try {
      const input = await this.evaluate(`Object.assign(document.createElement('input'), { type: 'file' })`);
      const { objectId } = input;
      await this.session.send('DOM.setFileInputFiles', { objectId, files: [path] });
      const read = `async function () {
        ${RECEIVER}.arrived.set(${id}, new Uint8Array(await this.files[0].arrayBuffer()));
      }`;
      await this.session.send('Runtime.callFunctionOn', { objectId, functionDeclaration: read, awaitPromise: true });
      await this.session.send('Runtime.releaseObject', { objectId: objectId ?? '' });
    } finally {
      await unlink(path);
    }
  }

  /** Returns the path of a file object in the page; empty for a file that the page has created itself. */
  async pathOf(file: number): Promise<string> {
    const { objectId } = await this.evaluate(`${RECEIVER}.files.get(${file})`);
    if (!objectId) return '';
    const { path } = await this.session.send('DOM.getFileInfo', { objectId });
    await this.session.send('Runtime.releaseObject', { objectId });
    return path;
  }

  private async evaluate(expression: string) {
    const { uniqueContextId } = this;
    const { result } = await this.session.send('Runtime.evaluate', { expression, uniqueContextId, silent: true });
    return result;
  }
}

/** Returns the value with all byte arrays replaced. */
function replaceBytes(value: unknown, replace: (bytes: Uint8Array) => unknown): unknown {
  if (value instanceof Uint8Array) return replace(value);
  if (value instanceof ArrayBuffer) return replace(new Uint8Array(value));
  if (Array.isArray(value)) return value.map((item) => replaceBytes(item, replace));
  if (typeof value !== 'object' || value === null || 'toJSON' in value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, replaceBytes(item, replace)]));
}
