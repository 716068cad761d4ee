import { startTestBus } from '@vorn/shell/desktop/test-bus';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Application, launch } from './launch';
import { leadBack, openOutsideBrowser } from './outside-browser';
import { Person } from './page';

const TRAY = 'org.kde.StatusNotifierWatcher';
const NOTIFICATIONS = 'org.freedesktop.Notifications';
const NOTIFICATIONS_PATH = '/org/freedesktop/Notifications';

type MenuEntry = [id: number, properties: { label?: string }, submenu: MenuEntry[]];

let bus: Awaited<ReturnType<typeof startTestBus>>;
let browser: Awaited<ReturnType<typeof openOutsideBrowser>>;
let application: Application;
let person: Person;
const icons: string[] = [];
/** The notifications that were shown so far. Their ids count from 1. */
const notes: string[] = [];
const closedNotes: number[] = [];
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
        CloseNotification(note: number) {
          closedNotes.push(note);
          return null;
        },
      },
    ],
  });
  click = (note) => server.sendSignal(NOTIFICATIONS_PATH, NOTIFICATIONS, 'ActionInvoked', 'us', [note, 'default']);
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', bus.address);
  browser = await openOutsideBrowser();
  application = await launch({ env: browser.env, args: ['--browser'] });
  person = new Person(application);
  await signInAs('Robin Maas');
});
afterAll(async () => {
  await application.close();
  await Promise.all([browser.close(), bus.close()]);
  vi.unstubAllEnvs();
});

async function signInAs(name: string) {
  await person.signIn();
  await application.openLink(await leadBack(await browser.nextPage(), `Continue as ${name}`));
  await person.threads().waitFor();
}

const trayMenu = () => ({ service: icons.at(-1) ?? '', path: '/Menu', interface: 'com.canonical.dbusmenu' });

async function trayEntries(): Promise<MenuEntry[]> {
  const host = await bus.context.sessionBus();
  const [, [, , entries]] = await host.call<[number, MenuEntry]>(trayMenu(), 'GetLayout', 'iias', [0, -1, []]);
  return entries;
}

/** Lets the agent finish its work in a thread while the person is in another program. */
async function missTheEndOf(title: string) {
  await application.page.evaluate(() => {
    document.hasFocus = () => false; // without a display there is no other window to go to
    dispatchEvent(new Event('blur'));
  });
  const before = notes.length;
  await person.openThread(title, 'Bakery orders');
  await person.say('compact');
  await person.openThread('Measure the kitchen plan', 'New flat');
  await vi.waitUntil(() => notes.length > before);
  expect(notes.at(-1)).toBe(`Unread chat: ${title}`);
  await application.page.evaluate(() => Reflect.deleteProperty(document, 'hasFocus'));
}

test('the tray leads to the latest threads', async () => {
  await person.openThread('Print the price list', 'Bakery orders');
  await person.say('compact');
  await person.goHome();

  const latest = await vi.waitUntil(async () => {
    const [, entry] = await trayEntries();
    return entry?.[1].label === 'Print the price list' && entry;
  });
  const host = await bus.context.sessionBus();
  await host.call(trayMenu(), 'Event', 'isvu', [latest[0], 'clicked', ['s', ''], 0]);
  await person.tabInView('Print the price list').waitFor();
});

test('a click on a notification leads to its thread, in its project', async () => {
  await person.wantSystemNotifications();
  await missTheEndOf('Print the price list');
  click(notes.length);
  await person.tabInView('Print the price list').waitFor();
  expect(await person.project()).toBe('Bakery orders');
});

test('it also does when no window is open', async () => {
  await missTheEndOf('Print the price list');
  await application.page.evaluate(async () => {
    await desktopBridge.setKeepRunningInBackground(true);
    void desktopBridge.closeWindow();
  });
  await application.page.waitForEvent('close');
  click(notes.length);
  application.page = await vi.waitFor(application.attach, { timeout: 20_000 });
  await person.tabInView('Print the price list').waitFor();
});

test('whose account is disabled leaves nothing on the screen, in the tray or among the notifications', async () => {
  const own = /sourdough/;
  await missTheEndOf('Print the price list');
  await person.newThread();
  await person.say('write about sourdough');
  await person.beginReport('No sourdough');
  await application.fault({ match: 'GET /api/session', status: 403, code: 'ACCOUNT_DISABLED' });
  await application.fault({ match: '/ws/notifications', closeCode: 4001 }); // makes the window ask for the session
  await person.disabledAccount().waitFor();
  expect(await person.screen()).not.toMatch(own);
  expect((await trayEntries())[1]?.[1].label).toBe('No recent chats');
  await vi.waitUntil(() => closedNotes.includes(notes.length));

  await person.closeReport();
  await person.leaveDisabledAccount();
  await signInAs('Noor Haddad');
  await person.threads().getByText('A name for the cat').waitFor();
  expect(await person.screen()).not.toMatch(own);
  expect(JSON.stringify(await trayEntries())).not.toMatch(own);
});
