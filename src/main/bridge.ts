import {
  bridgeMembers,
  type EventArguments,
  type EventName,
  type OneWayName,
  type RequestArguments,
  type RequestName,
  type RequestResult,
} from '@vorn/shared/bridge';
import type { Shell, ShellWindow } from '@vorn/shell/shell';

type Answer<Name extends RequestName> = RequestResult<Name> | Promise<RequestResult<Name>>;

/** The main process's end of the bridge, by the names that the pages use. */
export class Bridge {
  constructor(private readonly shell: Pick<Shell, 'handle' | 'listen'>) {}

  /** Handles a request of the pages. An error that the handler throws reaches the page as a rejection. */
  handle<Name extends RequestName>(
    name: Name,
    handler: (from: ShellWindow, ...args: RequestArguments<Name>) => Answer<Name>,
  ): void {
    this.shell.handle(bridgeMembers[name].channel, (from, ...args) =>
      handler(from, ...(args as RequestArguments<Name>)),
    );
  }

  listen<Name extends OneWayName>(
    name: Name,
    listener: (from: ShellWindow, ...args: RequestArguments<Name>) => void,
  ): void {
    this.shell.listen(bridgeMembers[name].channel, (from, ...args) =>
      listener(from, ...(args as RequestArguments<Name>)),
    );
  }
}

/**
 * Sends an event to the page of one window: `emit(window, 'onMenuFind')` calls the listener that the page gave to
 * `desktopBridge.onMenuFind`.
 */
export function emit<Name extends EventName>(window: ShellWindow, name: Name, ...payload: EventArguments<Name>): void {
  window.send(bridgeMembers[name].channel, ...payload);
}

/** Calls the listener when a window's page is reloaded, crashes or closes. Returns a function that stops this. */
export function onPageEnd(window: ShellWindow, listener: () => void): () => void {
  const stops = (['loading', 'gone', 'closed'] as const).map((end) => window.on(end, listener));
  return () => {
    for (const stop of stops) stop();
  };
}
