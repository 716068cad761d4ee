import type { Desktop } from '@vorn/shell/desktop';
import type { Shell } from '@vorn/shell/shell';
import { emit } from './bridge';

export interface PowerMonitorOptions {
  desktop: Pick<Desktop, 'onPower'>;
  shell: Pick<Shell, 'resetConnections' | 'windows'>;
  toolbox: { handleSuspend(): void; handleResume(): void };
}

/** Tells everything that keeps a connection when the machine goes to sleep and wakes up. */
export function startPowerMonitor({ desktop, shell, toolbox }: PowerMonitorOptions) {
  async function resume() {
    toolbox.handleResume();
    try {
      await shell.resetConnections();
    } catch (error) {
      console.warn('[power] connections from before the sleep stay open:', error);
    }
    // Only now: a page that connects again at once must not get a connection that died in the sleep.
    for (const window of shell.windows()) emit(window, 'onPowerResume');
  }

  desktop.onPower((event) => {
    if (event === 'suspend') toolbox.handleSuspend();
    else void resume();
  });
}
