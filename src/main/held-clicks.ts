import type { SystemNotificationClick, TrayAction } from '@vorn/shared/bridge';
import type { ShellWindow } from '@vorn/shell/shell';
import { type Bridge, emit, onPageEnd } from './bridge';

/**
 * Keeps clicks in the tray and on notifications until a page says that it listens. A page that is still loading, or has
 * crashed, would miss them.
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

  /** Drops all clicks at sign-out, since they are not the next user's. */
  forget() {
    this.#trayActions = [];
    this.#notificationClicks = [];
  }

  #handOver(page: ShellWindow): TrayAction[] {
    this.#listening.add(page);
    if (!this.#watched.has(page)) {
      this.#watched.add(page);
      onPageEnd(page, () => this.#listening.delete(page));
    }
    for (const click of this.#notificationClicks.splice(0)) emit(page, 'onSystemNotificationClicked', click);
    return this.#trayActions.splice(0);
  }
}
