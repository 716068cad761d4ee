import { bridgeMembers, type EventName, type OneWayName, type RequestName } from '@vorn/shared/bridge';
import type { Display, Rect, Shell, ShellWindow, WindowEvents, WindowOptions, WindowState } from '@vorn/shell/shell';

type Handler = (from: ShellWindow, ...args: unknown[]) => unknown;

const names = new Map(Object.entries(bridgeMembers).map(([name, { channel }]) => [channel, name as EventName]));

/** A shell for tests. Its windows do what the test says, and record what was sent to their pages. */
export class FakeShell implements Pick<Shell, 'createWindow' | 'windows' | 'focusedWindow' | 'handle' | 'listen'> {
  readonly opened: FakeWindow[] = [];
  display: Rect = { x: 0, y: 0, width: 1600, height: 900 };
  readonly #handlers = new Map<string, Handler>();

  async createWindow(options: WindowOptions) {
    const display: Display = { bounds: this.display, workArea: this.display, scaleFactor: 1, primary: true };
    const bounds = typeof options.bounds === 'function' ? options.bounds([display]) : options.bounds;
    const window = new FakeWindow(`window ${this.opened.length + 1}`, bounds ?? this.display, options);
    this.opened.push(window);
    return window;
  }

  windows() {
    return this.opened.filter((window) => !window.destroyed);
  }

  focusedWindow() {
    return this.windows().find((window) => window.focused) ?? null;
  }

  handle(channel: string, handler: Handler) {
    this.#handlers.set(channel, handler);
    return () => void this.#handlers.delete(channel);
  }

  listen(channel: string, listener: Handler) {
    return this.handle(channel, listener);
  }

  /** Calls a member of `desktopBridge`, as a page does. */
  async call(from: ShellWindow, name: RequestName | OneWayName, ...args: unknown[]) {
    const handler = this.#handlers.get(bridgeMembers[name].channel);
    if (!handler) throw new Error(`Nothing answers "${name}"`);
    return handler(from, ...args);
  }
}

export class FakeWindow implements ShellWindow {
  destroyed = false;
  focused = false;
  state: WindowState;
  /** The events that the page got, as ["onMenuFind", payload]. */
  readonly sent: [name: EventName | undefined, payload?: unknown][] = [];
  /** The addresses that were loaded; "reload" for a reload. */
  readonly loads: string[] = [];
  readonly #listeners = new Map<string, Set<(...args: never[]) => void>>();

  constructor(
    readonly id: string,
    public bounds: Rect,
    readonly options: WindowOptions,
  ) {
    this.state = options.maximized ? 'maximized' : 'normal';
  }

  on<E extends keyof WindowEvents>(event: E, listener: WindowEvents[E]) {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(listener));
    return () => void listeners.delete(listener);
  }

  happen<E extends keyof WindowEvents>(event: E, ...args: Parameters<WindowEvents[E]>) {
    for (const listener of this.#listeners.get(event) ?? []) (listener as (...args: unknown[]) => void)(...args);
  }

  send(channel: string, ...payload: [unknown?]) {
    this.sent.push([names.get(channel), ...payload]);
  }

  async load(url: string) {
    this.loads.push(url);
    this.happen('loading');
  }

  async reload() {
    await this.load('reload');
  }

  async getBounds() {
    return { bounds: this.bounds, state: this.state };
  }

  async setBounds(bounds: Rect) {
    this.bounds = bounds;
    await this.setState('normal');
  }

  async setState(state: WindowState) {
    this.state = state;
    this.happen('bounds');
  }

  async focus() {
    if (this.state === 'minimized') await this.setState('normal');
    this.focused = true;
    this.happen('focus', true);
    return true;
  }

  async close() {
    this.destroyed = true;
    this.focused = false;
    this.happen('closed');
  }

  async capture() {
    return new Uint8Array();
  }
}
