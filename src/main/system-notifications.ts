import type { SystemNotificationRequest } from '@vorn/shared/bridge';
import type { Desktop } from '@vorn/shell/desktop';
import type { Shell, ShellWindow } from '@vorn/shell/shell';
import type { Bridge } from './bridge';
import type { HeldClicks } from './held-clicks';

export interface SystemNotificationsOptions {
  bridge: Bridge;
  shell: Pick<Shell, 'focusedWindow'>;
  desktop: Pick<Desktop, 'notify'>;
  clicks: HeldClicks;
  /** Focuses another window, or opens one, when the window of a clicked notification has been closed. */
  summonWindow(): Promise<ShellWindow>;
}

/** Shows system notifications: at most one for each thread, and only while no window has the focus. */
export class SystemNotifications {
  readonly #options: SystemNotificationsOptions;
  readonly #byThread = new Map<string, { close(): void }>();

  constructor(options: SystemNotificationsOptions) {
    this.#options = options;
    options.bridge.listen('showSystemNotification', (from, request) => this.#show(from, request));
    options.bridge.listen('closeSystemNotification', (_from, threadId) => this.#byThread.get(threadId)?.close());
  }

  closeAll() {
    for (const notification of [...this.#byThread.values()]) notification.close();
  }

  #show(from: ShellWindow, request: SystemNotificationRequest) {
    const { threadId, title, body } = request ?? {};
    if (![threadId, title, body].every((text) => typeof text === 'string')) return;
    const { shell, desktop } = this.#options;
    if (shell.focusedWindow()) return;
    this.#byThread.get(threadId)?.close();
    const forget = () => {
      if (this.#byThread.get(threadId) === notification) this.#byThread.delete(threadId);
    };
    const notification = desktop.notify({
      title,
      body,
      onClick: () => {
        forget();
        void this.#open(from, threadId);
      },
      onClose: forget,
    });
    this.#byThread.set(threadId, notification);
  }

  async #open(from: ShellWindow, threadId: string) {
    const { clicks, summonWindow } = this.#options;
    const isThere = !from.destroyed && (await from.focus());
    clicks.deliverNotificationClick(isThere ? from : await summonWindow(), { threadId });
  }
}
