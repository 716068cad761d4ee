import type { Shell, ShellWindow } from '../shell';

type Handler = Parameters<Shell['handle']>[1];
type OneWayListener = Parameters<Shell['listen']>[1];

/** The handlers and listeners for messages from the pages. */
export class Channels {
  private readonly handlers = new Map<string, Handler>();
  private readonly listeners = new Map<string, OneWayListener>();

  handle(channel: string, handler: Handler): () => void {
    return register(this.handlers, channel, handler);
  }

  listen(channel: string, listener: OneWayListener): () => void {
    return register(this.listeners, channel, listener);
  }

  async answer(from: ShellWindow, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    if (!handler) throw new Error(`Nothing handles "${channel}".`);
    return handler(from, ...args);
  }

  hear(from: ShellWindow, channel: string, args: unknown[]): void {
    this.listeners.get(channel)?.(from, ...args);
  }
}

function register<T>(table: Map<string, T>, channel: string, entry: T): () => void {
  if (table.has(channel)) throw new Error(`"${channel}" is taken already.`);
  table.set(channel, entry);
  return () => {
    table.delete(channel);
  };
}
