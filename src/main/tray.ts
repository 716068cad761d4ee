import { join } from 'node:path';
import { beginningOf } from '@vorn/gateway-api/cut-short';
import type { TrayAction, TrayState } from '@vorn/shared/bridge';
import type { Desktop, MenuItem } from '@vorn/shell/desktop';
import type { ShellWindow } from '@vorn/shell/shell';
import { APP_IDENTITY } from './app-identity';
import type { Bridge } from './bridge';
import type { HeldClicks } from './held-clicks';

/** How many threads stand in the menu itself. The others are in a submenu. */
const INLINE_RECENT_COUNT = 5;
const MAX_LABEL_LENGTH = 40;

export interface TrayOptions {
  bridge: Bridge;
  desktop: Pick<Desktop, 'setTray'>;
  clicks: HeldClicks;
  /** The folder of the icons. */
  resourcesDir: string;
  summonWindow(): Promise<ShellWindow>;
  quit(): void;
}

/** The application's icon in the system tray. Its menu has the threads in which the user worked last. */
export class Tray {
  readonly #options: TrayOptions;
  #recentThreads: TrayState['recentThreads'] = [];

  constructor(options: TrayOptions) {
    this.#options = options;
    options.bridge.listen('updateTrayState', (_from, state) => this.#update(state));
  }

  /** Returns whether the tray is visible. Only then can the user get back to an application without windows. */
  show(): Promise<boolean> {
    const { desktop, resourcesDir, summonWindow } = this.#options;
    const icon = join(resourcesDir, process.platform === 'darwin' ? 'trayTemplate.png' : 'trayLinux.png');
    const click = () => void summonWindow();
    return desktop.setTray({ icon, tooltip: APP_IDENTITY.appName, menu: this.#menu(), click });
  }

  /** Removes the threads from the menu until a page sends others. */
  forgetThreads() {
    this.#update({ recentThreads: [] });
  }

  #update(state: TrayState) {
    if (!Array.isArray(state?.recentThreads)) return;
    this.#recentThreads = state.recentThreads.filter(
      (thread) => typeof thread?.id === 'string' && typeof thread.title === 'string',
    );
    void this.show();
  }

  #menu(): MenuItem[] {
    const { summonWindow, quit } = this.#options;
    const threads = this.#recentThreads.map(({ id, title }) => ({
      label: threadLabel(title),
      click: () => this.#choose({ type: 'open-thread', id }),
    }));
    const further = threads.slice(INLINE_RECENT_COUNT);
    return [
      { label: 'Recent Chats', enabled: false },
      ...(threads.length === 0 ? [{ label: 'No recent chats', enabled: false }] : []),
      ...threads.slice(0, INLINE_RECENT_COUNT),
      ...(further.length > 0 ? [{ label: `View More (${further.length})`, submenu: further }] : []),
      {},
      { label: 'New Thread', click: () => this.#choose({ type: 'new-thread' }) },
      {},
      { label: `Open ${APP_IDENTITY.appName}`, click: () => void summonWindow() },
      { label: 'Settings', click: () => this.#choose({ type: 'open-settings' }) },
      { label: 'Quit', click: quit },
    ];
  }

  async #choose(action: TrayAction) {
    const { clicks, summonWindow } = this.#options;
    clicks.deliverTrayAction(await summonWindow(), action);
  }
}

export function threadLabel(title: string): string {
  const label = title.replace(/\s+/g, ' ').trim() || 'Untitled';
  return label.length > MAX_LABEL_LENGTH ? `${beginningOf(label, MAX_LABEL_LENGTH - 1)}…` : label;
}
