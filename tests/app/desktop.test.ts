import { startTestBus } from '@vorn/shell/desktop/test-bus';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Application, launch } from './launch';

const TRAY = 'org.kde.StatusNotifierWatcher';
const NOTIFICATIONS = 'org.freedesktop.Notifications';
const NOTIFICATIONS_PATH = '/org/freedesktop/Notifications';

type MenuEntry = [id: number, properties: { label?: string }, submenu: MenuEntry[]];

let bus: Awaited<ReturnType<typeof startTestBus>>;
let application: Application;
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
});
afterAll(async () => {
  await application.close();
  await bus.close();
  vi.unstubAllEnvs();
});

const button = (name: string) => application.page.getByRole('button', { name, exact: true });
const currentTab = (name: string) => application.page.getByRole('tab', { name, exact: true, selected: true });
const thread = (title: string) => application.page.getByRole('list', { name: 'Threads' }).getByText(title);

test('the tray leads to the latest threads', async () => {
  await thread('Print the price list').click();
  await application.page.getByRole('textbox', { name: 'Message' }).fill('compact');
  await button('Send').click();
  await button('Home').click();

  const host = await bus.context.sessionBus();
  const menu = () => ({ service: icons.at(-1) ?? '', path: '/Menu', interface: 'com.canonical.dbusmenu' });
  const latest = await vi.waitUntil(async () => {
    const [, [, , entries]] = await host.call<[number, MenuEntry]>(menu(), 'GetLayout', 'iias', [0, -1, []]);
    return entries[1]?.[1].label === 'Print the price list' && entries[1];
  });
  await host.call(menu(), 'Event', 'isvu', [latest[0], 'clicked', ['s', ''], 0]);
  await currentTab('Print the price list').waitFor();
});

test('a click on a notification leads to its thread, in its project', async () => {
  await button('Settings').click();
  await application.page.getByLabel('Tell me through the system').check();
  await application.page.evaluate(() => {
    document.hasFocus = () => false; // without a display there is no other window to go to
    dispatchEvent(new Event('blur'));
  });
  await thread('Print the price list').click();
  await application.page.getByRole('textbox', { name: 'Message' }).fill('compact');
  await button('Send').click();
  await thread('Measure the kitchen plan').click();
  await vi.waitUntil(() => notes.length > 0, { timeout: 10_000 });
  expect(notes).toEqual(['Unread chat: Print the price list']);
  click(1);
  await currentTab('Print the price list').waitFor();
  const project = application.page.getByRole('combobox', { name: 'Project' }).locator('option:checked');
  expect(await project.innerText()).toBe('Bakery orders');
});
