import type { Desktop } from '@vorn/shell/desktop';
import type { Shell } from '@vorn/shell/shell';
import { emit } from './bridge';

export interface PowerMonitorOptions {
  desktop: Pick<Desktop, 'onPower'>;
  shell: Pick<Shell, 'resetConnections' | 'windows'>;
  toolbox: { handleSuspend(): void; handleResume(): void };
}

/** Tells the toolbox and the pages when the machine sleeps and wakes up, so that they renew their connections. */
export function startPowerMonitor({ desktop, shell, toolbox }: PowerMonitorOptions) {
  async function resume() {
    toolbox.handleResume();
    try {
      await shell.resetConnections();
    } catch (error) {
      console.warn('[power] connections from before the sleep stay open:', error);
    }
    // The pages are told last. Otherwise, they could reuse a connection that died during sleep.
    for (const window of shell.windows()) emit(window, 'onPowerResume');
  }

  desktop.onPower((event) => {
    if (event === 'suspend') toolbox.handleSuspend();
    else void resume();
  });
}
