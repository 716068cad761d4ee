import type { DesktopOptions } from '../desktop';
import { messageOf } from '../message-of';
import { type Bus, connectBus, sessionBusAddress } from './bus';

/** What all features of the desktop share. */
export interface DesktopContext extends Omit<DesktopOptions, 'log'> {
  /** Returns the connection to the session bus. It is opened at the first call, and rejects if there is no bus. */
  sessionBus(): Promise<Bus>;
  /** Logs once that the desktop lacks a feature. */
  missing(facility: string, reason: unknown): void;
  close(): void;
}

export function createContext({ log, ...options }: DesktopOptions): DesktopContext {
  const said = new Set<string>();
  let bus: Promise<Bus> | null = null;
  return {
    ...options,
    sessionBus() {
      bus ??= connectSessionBus();
      return bus;
    },
    missing(facility, reason) {
      if (said.has(facility)) return;
      said.add(facility);
      log(`This desktop has no ${facility}: ${messageOf(reason)}`);
    },
    close() {
      bus?.then(
        (bus) => bus.close(),
        () => {}, // there was no bus
      );
    },
  };
}

async function connectSessionBus(): Promise<Bus> {
  const address = sessionBusAddress();
  if (address === null) throw new Error('there is no session bus');
  return connectBus(address);
}
