import type { InterfaceDescriptor } from 'dbus-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createNotifications } from './notifications';
import { startTestBus } from './test-bus';

const PATH = '/org/freedesktop/Notifications';
const SERVER: InterfaceDescriptor = {
  name: 'org.freedesktop.Notifications',
  methods: {
    GetCapabilities: ['', 'as', [], ['capabilities']],
    Notify: ['susssasa{sv}i', 'u', [], ['id']],
    CloseNotification: ['u', '', ['id'], []],
  },
};

let bus: Awaited<ReturnType<typeof startTestBus>>;
beforeEach(async () => {
  bus = await startTestBus();
});
afterEach(() => bus.close());

/** Starts a notification server. It numbers notifications from 1, and shows each until it is closed. */
async function startServer(capabilities: string[]) {
  const shown = new Map<number, { title: string; body: string; actions: string[] }>();
  const program = await bus.startProgram(SERVER.name, {
    [PATH]: [
      SERVER,
      {
        GetCapabilities: () => capabilities,
        Notify(_app: string, _replaces: number, _icon: string, title: string, body: string, actions: string[]) {
          const id = shown.size + 1;
          shown.set(id, { title, body, actions });
          return id;
        },
        CloseNotification(id: number) {
          shown.delete(id);
          tell('NotificationClosed', 'uu', id, 3);
          return null;
        },
      },
    ],
  });
  const tell = (signal: string, signature: string, ...values: unknown[]) =>
    program.sendSignal(PATH, SERVER.name, signal, signature, values);
  return { shown, click: (id: number) => tell('ActionInvoked', 'us', id, 'default') };
}

function notification(body = '') {
  return { title: 'Thread finished', body, onClick: vi.fn(), onClose: vi.fn() };
}

test('a click and the end of a notification reach the one who showed it', async () => {
  const server = await startServer(['actions']);
  const notify = createNotifications(bus.context);
  const [first, second] = [notification(), notification()];
  const shown = notify(first);
  notify(second);
  await vi.waitFor(() => expect(server.shown.size).toBe(2));

  server.click(2);
  shown.close();
  await vi.waitFor(() => expect(first.onClose).toHaveBeenCalledOnce());
  expect(second.onClick).toHaveBeenCalledOnce();
  expect(first.onClick).not.toHaveBeenCalled();
  expect(second.onClose).not.toHaveBeenCalled();
});

test('a notification that is closed at once does not stay on the screen', async () => {
  const server = await startServer([]);
  const options = notification();
  createNotifications(bus.context)(options).close();
  await vi.waitFor(() => expect(options.onClose).toHaveBeenCalledOnce());
  expect(server.shown.size).toBe(0);
});

test.each([
  [['body-markup'], '1 &lt; 2 &amp;&amp; &lt;b&gt;'],
  [[], '1 < 2 && <b>'],
])('a server with %j shows the text as it was written', async (capabilities, body) => {
  const server = await startServer(capabilities);
  createNotifications(bus.context)(notification('1 < 2 && <b>'));
  await vi.waitFor(() => expect(server.shown.get(1)).toEqual({ title: 'Thread finished', body, actions: [] }));
});

test('without a server a notification ends at once', async () => {
  const options = notification();
  createNotifications(bus.context)(options);
  expect(options.onClose).not.toHaveBeenCalled(); // the caller couldn't yet know which notification is meant
  await vi.waitFor(() => expect(options.onClose).toHaveBeenCalledOnce());
  expect(bus.missing).toEqual(['notifications']);
});
