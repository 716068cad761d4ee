import type { SystemNotificationClick, TrayAction } from '@vorn/shared/bridge';
import type { ShellWindow } from '@vorn/shell/shell';
import { type Bridge, emit } from './bridge';

/**
 * What the user chose outside the window, in the tray or on a notification. A page that is still loading, or that has
 * died, would miss it: such clicks wait here for the first page that says it listens.
 */
export class HeldClicks {
  readonly #listening = new Set<ShellWindow>();
  readonly #watched = new WeakSet<ShellWindow>();
  #trayActions: TrayAction[] = [];
  #notificationClicks: SystemNotificationClick[] = [];

  constructor(bridge: Bridge) {
    bridge.handle('takePendingTrayActions', (page) => this.#handOver(page));
  }

  deliverTrayAction(window: ShellWindow, action: TrayAction) {
    if (this.#listening.has(window)) emit(window, 'onTrayAction', action);
    else this.#trayActions.push(action);
  }

  deliverNotificationClick(window: ShellWindow, click: SystemNotificationClick) {
    if (this.#listening.has(window)) emit(window, 'onSystemNotificationClicked', click);
    else this.#notificationClicks.push(click);
  }

  /** Whoever signs in next has not clicked on them. */
  forget() {
    this.#trayActions = [];
    this.#notificationClicks = [];
  }

  #handOver(page: ShellWindow): TrayAction[] {
    this.#listening.add(page);
    if (!this.#watched.has(page)) {
      this.#watched.add(page);
      for (const end of ['loading', 'gone', 'closed'] as const) page.on(end, () => this.#listening.delete(page));
    }
    for (const click of this.#notificationClicks.splice(0)) emit(page, 'onSystemNotificationClicked', click);
    return this.#trayActions.splice(0);
  }
}
