import type { InterfaceDescriptor } from 'dbus-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MenuItem } from '../desktop';
import type { Bus } from './bus';
import type { ItemProperties } from './bus-menu';
import { startTestBus } from './test-bus';
import { createTray } from './tray';

const WATCHER: InterfaceDescriptor = {
  name: 'org.kde.StatusNotifierWatcher',
  methods: { RegisterStatusNotifierItem: ['s', '', ['service'], []] },
  properties: { IsStatusNotifierHostRegistered: 'b' },
};

let bus: Awaited<ReturnType<typeof startTestBus>>;
beforeEach(async () => {
  bus = await startTestBus();
});
afterEach(() => {
  vi.unstubAllEnvs();
  return bus.close();
});

/** Starts the desktop's panel. Returns the bus names of the icons that are registered there. */
async function startPanel() {
  const icons: string[] = [];
  await bus.startProgram(WATCHER.name, {
    '/StatusNotifierWatcher': [
      WATCHER,
      {
        IsStatusNotifierHostRegistered: true,
        RegisterStatusNotifierItem(service: string) {
          icons.push(service);
          return null;
        },
      },
    ],
  });
  return icons;
}

type ReadItem = [id: number, properties: ItemProperties, children: ReadItem[]];

function menuOf(host: Bus, service: string | undefined) {
  const menu = { service: service ?? '', path: '/Menu', interface: 'com.canonical.dbusmenu' };
  return {
    async read() {
      const [revision, [, , items]] = await host.call<[number, ReadItem]>(menu, 'GetLayout', 'iias', [0, -1, []]);
      return { revision, items };
    },
    click: (id: number) => host.call(menu, 'Event', 'isvu', [id, 'clicked', ['s', ''], 0]),
  };
}

const look = (menu: MenuItem[], click = () => {}) => ({ icon: '/opt/vorn/tray.png', tooltip: 'Vorn', menu, click });

test('the panel shows the icon with its menu and passes clicks on', async () => {
  const icons = await startPanel();
  const setTray = createTray(bus.context);
  const [open, quit] = [vi.fn(), vi.fn()];
  const shown = await setTray(
    look([
      { label: 'Recent', enabled: false },
      { label: 'View more', submenu: [{ label: 'fix snake_case', click: open }] },
      {},
      { label: 'Quit', click: quit },
    ]),
  );
  expect(shown).toBe(true);
  expect(icons).toHaveLength(1);

  const host = await bus.context.sessionBus();
  const item = { service: icons[0] ?? '', path: '/StatusNotifierItem', interface: 'org.freedesktop.DBus.Properties' };
  const [icon] = await host.call<[object]>(item, 'GetAll', 's', ['org.kde.StatusNotifierItem']);
  expect(icon).toMatchObject({ IconName: '/opt/vorn/tray.png', Menu: '/Menu' });

  const menu = menuOf(host, icons[0]);
  const { items } = await menu.read();
  expect(items.map(([, properties]) => properties)).toEqual([
    { label: 'Recent', enabled: false },
    { label: 'View more', enabled: true, 'children-display': 'submenu' },
    { type: 'separator' },
    { label: 'Quit', enabled: true },
  ]);
  const [id, properties] = items[1]?.[2][0] ?? [];
  expect(properties).toEqual({ label: 'fix snake__case', enabled: true });

  await menu.click(id ?? -1);
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce());
  expect(quit).not.toHaveBeenCalled();
});

test('a menu that looks the same stays as it is; a click on one that was replaced does nothing', async () => {
  const icons = await startPanel();
  const setTray = createTray(bus.context);
  const clicks = { first: vi.fn(), second: vi.fn(), third: vi.fn() };
  await setTray(look([{ label: 'Thread', click: clicks.first }]));
  const menu = menuOf(await bus.context.sessionBus(), icons[0]);
  const before = await menu.read();

  await setTray(look([{ label: 'Thread', click: clicks.second }]));
  expect(await menu.read()).toEqual(before);
  const id = before.items[0]?.[0] ?? -1;
  await menu.click(id);
  await vi.waitFor(() => expect(clicks.second).toHaveBeenCalledOnce());

  await setTray(look([{ label: 'Other thread', click: clicks.third }]));
  expect((await menu.read()).revision).toBeGreaterThan(before.revision);
  await menu.click(id);
  await menu.read();
  expect([clicks.first, clicks.third].flatMap((click) => click.mock.calls)).toEqual([]);
});

test.each([
  ['X-Cinnamon', 1],
  ['MATE', 1],
  ['LXQt', 1],
  ['KDE', 0],
  ['ubuntu:GNOME', 0],
])('only panels that open no menu at a left click pass it on: %s', async (desktop, times) => {
  vi.stubEnv('XDG_CURRENT_DESKTOP', desktop);
  const click = vi.fn();
  const icons = await startPanel();
  await createTray(bus.context)(look([], click));
  const host = await bus.context.sessionBus();
  const item = { service: icons[0] ?? '', path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
  const answer = host.call(item, 'Activate', 'ii', [1476, 980]).then(
    () => 1,
    () => 0,
  );
  expect([await answer, click.mock.calls.length]).toEqual([times, times]);
});

test('a panel that starts later shows the icon, too', async () => {
  const setTray = createTray(bus.context);
  expect(await setTray(look([]))).toBe(false);
  expect(bus.missing).toContain('tray');

  const icons = await startPanel();
  await vi.waitFor(() => expect(icons).toHaveLength(1));
  expect(await setTray(look([]))).toBe(true);
});
