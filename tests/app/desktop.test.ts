import { startTestBus } from '@vorn/shell/desktop/test-bus';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Application, launch } from './launch';
import { Person } from './page';

const TRAY = 'org.kde.StatusNotifierWatcher';
const NOTIFICATIONS = 'org.freedesktop.Notifications';
const NOTIFICATIONS_PATH = '/org/freedesktop/Notifications';

type MenuEntry = [id: number, properties: { label?: string }, submenu: MenuEntry[]];

let bus: Awaited<ReturnType<typeof startTestBus>>;
let application: Application;
let person: Person;
const icons: string[] = [];
const notes: string[] = [];
let click: (note: number) => void;

beforeAll(async () => {
  bus = await startTestBus();
  await bus.startProgram(TRAY, {
    '/StatusNotifierWatcher': [
      {
        name: TRAY,
        methods: { RegisterStatusNotifierItem: ['s', '', ['service'], []] },
        properties: { IsStatusNotifierHostRegistered: 'b' },
      },
      {
        IsStatusNotifierHostRegistered: true,
        RegisterStatusNotifierItem(service: string) {
          icons.push(service);
          return null;
        },
      },
    ],
  });
  const server = await bus.startProgram(NOTIFICATIONS, {
    [NOTIFICATIONS_PATH]: [
      {
        name: NOTIFICATIONS,
        methods: {
          GetCapabilities: ['', 'as', [], ['capabilities']],
          Notify: ['susssasa{sv}i', 'u', [], ['id']],
          CloseNotification: ['u', '', ['id'], []],
        },
      },
      {
        GetCapabilities: () => ['actions'],
        Notify: (_app: string, _replaces: number, _icon: string, title: string, body: string) =>
          notes.push(`${title}: ${body}`),
        CloseNotification: () => null,
      },
    ],
  });
  click = (note) => server.sendSignal(NOTIFICATIONS_PATH, NOTIFICATIONS, 'ActionInvoked', 'us', [note, 'default']);
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', bus.address);
  application = await launch();
  person = new Person(application);
});
afterAll(async () => {
  await application.close();
  await bus.close();
  vi.unstubAllEnvs();
});

test('the tray leads to the latest threads', async () => {
  await person.openThread('Print the price list', 'Bakery orders');
  await person.say('compact');
  await person.goHome();

  const host = await bus.context.sessionBus();
  const menu = () => ({ service: icons.at(-1) ?? '', path: '/Menu', interface: 'com.canonical.dbusmenu' });
  const latest = await vi.waitUntil(async () => {
    const [, [, , entries]] = await host.call<[number, MenuEntry]>(menu(), 'GetLayout', 'iias', [0, -1, []]);
    return entries[1]?.[1].label === 'Print the price list' && entries[1];
  });
  await host.call(menu(), 'Event', 'isvu', [latest[0], 'clicked', ['s', ''], 0]);
  await person.tabInView('Print the price list').waitFor();
});

test('a click on a notification leads to its thread, in its project', async () => {
  await person.wantSystemNotifications();
  await application.page.evaluate(() => {
    document.hasFocus = () => false; // without a display there is no other window to go to
    dispatchEvent(new Event('blur'));
  });
  await person.openThread('Print the price list', 'Bakery orders');
  await person.say('compact');
  await person.openThread('Measure the kitchen plan', 'New flat');
  await vi.waitUntil(() => notes.length > 0, { timeout: 10_000 });
  expect(notes).toEqual(['Unread chat: Print the price list']);
  click(1);
  await person.tabInView('Print the price list').waitFor();
  expect(await person.project()).toBe('Bakery orders');
});
