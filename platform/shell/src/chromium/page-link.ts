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

/** The name of the bridge's two ends in every page of this run; no page or data can know it before. */
export const BRIDGE = `vorn-${randomUUID()}`;

/** The browser is slow with long texts: from here on, bytes are quicker. */
const LONG_TEXT = 64 * 1024;

type PageCall = Extract<PageMessage, { channel: string }>;

const RECEIVER = `globalThis[${JSON.stringify(BRIDGE)}]`;

/** Runs in every frame before the page's own code; only the top frame keeps a bridge. */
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
const { port, receiver } = createPort(post, ${JSON.stringify(BRIDGE)});
Object.defineProperty(globalThis, ${JSON.stringify(BRIDGE)}, { value: receiver });
serveMenu(port, ${JSON.stringify(menuBarStyle)});
watchWindow(port);
(${bridgeScript}
)(port);
})()`;
}

/**
 * The main process's end of the bridge to one document. A reload or crash ends it, and with it everything on its way:
 * no answer reaches a later document.
 */
export class PageLink {
  private readonly arriving = new Map<number, Buffer[]>();
  private lastBytes = 0;

  constructor(
    private readonly session: DevToolsSession,
    /** The protocol's number of the page's script context. */
    readonly context: number,
    private readonly uniqueContextId: string,
    private readonly folder: string,
  ) {}

  /** The message that a text from the page completes, if any. */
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

  /** Short messages arrive in their order. One with bytes or a long text takes its time, and others pass it. */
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

  /** A file input takes bytes from disk several times faster than the protocol carries them as text. */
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

  /** Where a file object of the page lies on disk; empty for one that the page made itself. */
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

/** The same value with something else in the place of every byte array. */
function replaceBytes(value: unknown, replace: (bytes: Uint8Array) => unknown): unknown {
  if (value instanceof Uint8Array) return replace(value);
  if (value instanceof ArrayBuffer) return replace(new Uint8Array(value));
  if (Array.isArray(value)) return value.map((item) => replaceBytes(item, replace));
  if (typeof value !== 'object' || value === null || 'toJSON' in value) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, replaceBytes(item, replace)]));
}
