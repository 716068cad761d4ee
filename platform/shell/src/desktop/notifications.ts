import type { Desktop, NotificationOptions } from '../desktop';
import { type Bus, type BusObject, busText } from './bus';
import type { DesktopContext } from './context';
import { escapeMarkup } from './escape-markup';

const SERVER: BusObject = {
  service: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** The name of the action for a click on the notification itself. */
const CLICK = 'default';

export function createNotifications(context: DesktopContext): Desktop['notify'] {
  /** The notifications on the screen, by the server's numbers. */
  const shown = new Map<number, NotificationOptions>();
  let server: Promise<Bus> | null = null;

  async function openServer() {
    const bus = await context.sessionBus();
    await bus.onSignal<[number, string]>({ ...SERVER, member: 'ActionInvoked' }, (_path, id, action) => {
      if (action === CLICK) shown.get(id)?.onClick();
    });
    await bus.onSignal<[number]>({ ...SERVER, member: 'NotificationClosed' }, (_path, id) => forget(id));
    await bus.onOwnerChange(SERVER.service, (owner) => owner || forgetAll()); // a new server doesn't know them
    bus.onClose(forgetAll);
    return bus;
  }

  function forget(id: number) {
    const notification = shown.get(id);
    shown.delete(id);
    notification?.onClose();
  }

  function forgetAll() {
    for (const id of [...shown.keys()]) forget(id);
  }

  async function show(notification: NotificationOptions): Promise<number | null> {
    try {
      server ??= openServer();
      const bus = await server;
      const [capabilities] = await bus.call<[string[]]>(SERVER, 'GetCapabilities');
      const body = busText(notification.body);
      const [id] = await bus.call<[number]>(SERVER, 'Notify', 'susssasa{sv}i', [
        context.name,
        0,
        '',
        busText(notification.title),
        capabilities.includes('body-markup') ? escapeMarkup(body) : body,
        capabilities.includes('actions') ? [CLICK, 'Open'] : [],
        { 'desktop-entry': context.menuEntry ?? context.id },
        -1,
      ]);
      shown.set(id, notification);
      return id;
    } catch (error) {
      context.missing('notifications', error);
      notification.onClose();
      return null;
    }
  }

  return (notification) => {
    const id = show(notification);
    return {
      async close() {
        const number = await id;
        if (number === null || !shown.has(number)) return;
        const bus = await context.sessionBus();
        await bus.call(SERVER, 'CloseNotification', 'u', [number]).catch(() => {}); // it may be gone already
      },
    };
  };
}
