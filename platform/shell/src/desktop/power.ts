import { spawn } from 'node:child_process';
import type { Desktop, PowerEvent } from '../desktop';
import { type BusObject, connectBus, systemBusAddress } from './bus';
import type { DesktopContext } from './context';

const LOGIN_MANAGER: BusObject = {
  service: 'org.freedesktop.login1',
  path: '/org/freedesktop/login1',
  interface: 'org.freedesktop.login1.Manager',
};

const LOOK_AT_CLOCK_MS = 10_000;
const SLEPT_MS = 30_000;

export interface PowerMonitor {
  onPower: Desktop['onPower'];
  close(): void;
}

export function createPowerMonitor({ name, missing }: Pick<DesktopContext, 'name' | 'missing'>): PowerMonitor {
  const listeners = new Set<(event: PowerEvent) => void>();
  const tell = (event: PowerEvent) => {
    for (const listener of [...listeners]) listener(event);
  };
  let watch: Promise<() => void> | null = null;

  async function start() {
    if (process.platform !== 'linux') return watchClock(tell);
    try {
      const stop = await watchLoginManager(systemBusAddress(), tell);
      const release = delayShutdown(name, (error) => missing('delay of a shutdown', error));
      return () => {
        stop();
        release();
      };
    } catch (error) {
      missing('announcement of sleep', error);
      return watchClock(tell);
    }
  }

  return {
    onPower(listener) {
      listeners.add(listener);
      watch ??= start();
      return () => void listeners.delete(listener);
    },
    close() {
      void watch?.then((stop) => stop());
    },
  };
}

/** Rejects if the system has no login manager. */
export async function watchLoginManager(address: string, tell: (event: PowerEvent) => void): Promise<() => void> {
  const bus = await connectBus(address);
  try {
    await bus.call({ ...LOGIN_MANAGER, interface: 'org.freedesktop.DBus.Peer' }, 'Ping');
    await bus.onSignal<[boolean]>({ ...LOGIN_MANAGER, member: 'PrepareForSleep' }, (_path, begins) =>
      tell(begins ? 'suspend' : 'resume'),
    );
    await bus.onSignal<[boolean]>({ ...LOGIN_MANAGER, member: 'PrepareForShutdown' }, (_path, begins) => {
      if (begins) tell('shutdown');
    });
  } catch (error) {
    bus.close();
    throw error;
  }
  return () => bus.close();
}

/**
 * Makes the login manager wait with a shutdown until the returned function is called or this process has ended, but no
 * longer than some seconds. It gives out a file descriptor for that, which Node.js can't receive. So another program
 * holds it, until its input ends.
 */
export function delayShutdown(name: string, failed: (error: Error) => void): () => void {
  const args = ['--what=shutdown', '--mode=delay', `--who=${name}`, '--why=Saves what was written', 'cat'];
  const holder = spawn('systemd-inhibit', args, { stdio: ['pipe', 'ignore', 'ignore'] });
  holder.on('error', failed).on('exit', (code) => code && failed(new Error(`systemd-inhibit has ended with ${code}`)));
  return () => void holder.stdin.destroy();
}

/** Detects sleep by the clock, for systems that don't announce it: while the machine sleeps, the clock jumps ahead. */
export function watchClock(tell: (event: 'resume') => void): () => void {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    if (now - last > LOOK_AT_CLOCK_MS + SLEPT_MS) tell('resume');
    last = now;
  }, LOOK_AT_CLOCK_MS).unref();
  return () => clearInterval(timer);
}
