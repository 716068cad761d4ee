import { bridgeMembers, type DesktopBridge, type EventArguments, type EventName } from '@vorn/shared/bridge';

const listeners = new Map<string, Set<(...args: unknown[]) => void>>();

/** A `desktopBridge` for pages without a main process. Requests are only logged, and `raiseBridgeEvent` raises events. */
export function createBridgeStandIn(own: Partial<DesktopBridge> = {}): DesktopBridge {
  const members = Object.entries(bridgeMembers).map(([name, { kind }]) => [name, memberFor(name, kind)]);
  const answers: Partial<DesktopBridge> = { getPathForFile: async () => '', takePendingTrayActions: async () => [] };
  return { ...Object.fromEntries(members), ...answers, platform: 'linux', hasTitleBar: false, ...own };
}

function memberFor(name: string, kind: 'request' | 'one-way' | 'event') {
  if (kind !== 'event') return async (...args: unknown[]) => console.info(`[bridge] ${name}`, ...args);
  return (listener: (...args: unknown[]) => void) => {
    const heard = listeners.get(name) ?? new Set();
    listeners.set(name, heard.add(listener));
    return () => heard.delete(listener);
  };
}

/** Raises an event of the bridge, such as a command of the application's menu. */
export function raiseBridgeEvent<Name extends EventName>(name: Name, ...args: EventArguments<Name>) {
  for (const listener of listeners.get(name) ?? []) listener(...args);
}
