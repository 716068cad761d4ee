import type { InterfaceDescriptor } from 'dbus-native';
import type { Desktop } from '../desktop';
import { type Bus, type BusObject, busText } from './bus';
import { BusMenu, LAYOUT } from './bus-menu';
import type { DesktopContext } from './context';

const WATCHER: BusObject = {
  service: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
};

const ITEM_PATH = '/StatusNotifierItem';
const ITEM: InterfaceDescriptor = {
  name: 'org.kde.StatusNotifierItem',
  methods: { Activate: ['ii', '', ['x', 'y'], []] },
  properties: {
    Category: read('s'),
    Id: read('s'),
    Title: read('s'),
    Status: read('s'),
    IconName: read('s'),
    ToolTip: read('(sa(iiay)ss)'),
    ItemIsMenu: read('b'),
    Menu: read('o'),
  },
  signals: { NewIcon: [''] },
};

/** Desktops whose panels open no menu at a left click, but call "Activate". */
const WITH_ACTIVATE = /cinnamon|mate|lxqt/i;

const MENU_PATH = '/Menu';
const MENU: InterfaceDescriptor = {
  name: 'com.canonical.dbusmenu',
  methods: {
    GetLayout: ['iias', `u${LAYOUT}`, ['parentId', 'recursionDepth', 'propertyNames'], ['revision', 'layout']],
    GetGroupProperties: ['aias', 'a(ia{sv})', ['ids', 'propertyNames'], ['properties']],
    Event: ['isvu', '', ['id', 'eventId', 'data', 'timestamp'], []],
    EventGroup: ['a(isvu)', 'ai', ['events'], ['idErrors']],
    AboutToShow: ['i', 'b', ['id'], ['needUpdate']],
    AboutToShowGroup: ['ai', 'aiai', ['ids'], ['updatesNeeded', 'idErrors']],
  },
  properties: { Version: read('u'), TextDirection: read('s'), Status: read('s'), IconThemePath: read('as') },
  signals: { LayoutUpdated: ['ui', 'revision', 'parent'] },
};

function read(type: string) {
  return { type, access: 'read' } as const;
}

/**
 * Returns the function that shows the tray icon. The icon is an object on the session bus, and is registered with the
 * desktop's panel.
 */
export function createTray(context: DesktopContext): Desktop['setTray'] {
  const name = `${ITEM.name}-${process.pid}-1`;
  const menu = new BusMenu();
  const item = {
    Category: 'ApplicationStatus',
    Id: context.id,
    Title: context.name,
    Status: 'Active',
    IconName: '',
    ToolTip: ['', [], '', ''],
    ItemIsMenu: true,
    Menu: MENU_PATH,
    // In other desktops, this would keep the menu closed, or let it wait for a double click.
    Activate: WITH_ACTIVATE.test(process.env.XDG_CURRENT_DESKTOP ?? '') && activate,
  };
  let onClick = () => {};
  let served: Promise<Bus> | null = null;

  function activate() {
    onClick();
    return null;
  }

  async function serve(): Promise<Bus> {
    const bus = await context.sessionBus();
    bus.serve(ITEM_PATH, ITEM, item);
    bus.serve(MENU_PATH, MENU, serveMenu(menu));
    await bus.requestName(name);
    await bus.onOwnerChange(WATCHER.service, (owner) => {
      if (owner) void register(bus);
    });
    await register(bus);
    return bus;
  }

  async function register(bus: Bus) {
    try {
      await bus.call(WATCHER, 'RegisterStatusNotifierItem', 's', [name]);
    } catch (error) {
      context.missing('tray', error);
    }
  }

  return async ({ icon, tooltip, menu: items, click }) => {
    const { revision } = menu;
    menu.replace(items);
    const iconChanged = icon !== item.IconName;
    item.IconName = icon;
    item.ToolTip = ['', [], busText(tooltip), ''];
    onClick = click;
    try {
      served ??= serve();
      const bus = await served;
      if (iconChanged) bus.emit(ITEM_PATH, ITEM.name, 'NewIcon');
      if (menu.revision !== revision) bus.emit(MENU_PATH, MENU.name, 'LayoutUpdated', 'ui', [menu.revision, 0]);
      if (await hasHost(bus)) return true;
      context.missing('tray', 'no panel shows icons');
    } catch (error) {
      context.missing('tray', error);
    }
    return false;
  };
}

/** Whether there is a panel that shows icons. The service that registers them may run without one. */
async function hasHost(bus: Bus): Promise<boolean> {
  const properties = { ...WATCHER, interface: 'org.freedesktop.DBus.Properties' };
  const property = [WATCHER.interface, 'IsStatusNotifierHostRegistered'];
  const [registered] = await bus.call<[boolean]>(properties, 'Get', 'ss', property);
  return registered;
}

type MenuEvent = [id: number, eventId: string, data: unknown, timestamp: number];

function serveMenu(menu: BusMenu) {
  const hear = ([id, event]: MenuEvent) => {
    if (event === 'clicked') setImmediate(() => menu.click(id)); // the panel gets its answer first
  };
  return {
    Version: 3,
    TextDirection: 'ltr',
    Status: 'normal',
    IconThemePath: [],
    GetLayout: (id: number, depth: number) => [menu.revision, menu.layout(id, depth)],
    GetGroupProperties: (ids: number[]) => menu.properties(ids),
    Event(...event: MenuEvent) {
      hear(event);
      return null;
    },
    EventGroup(events: MenuEvent[]) {
      events.forEach(hear);
      return [];
    },
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
  };
}
