import type { EventName, Platform } from '@vorn/shared/bridge';
import { APP_IDENTITY } from './identity';

/** An item that every application has: the desktop shell knows its label, and does its work unless `run` does. */
export type StandardItem =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'showAll'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'reload'
  | 'toggleDeveloperTools'
  | 'actualSize'
  | 'zoomIn'
  | 'zoomOut'
  | 'toggleFullScreen'
  | 'minimize'
  | 'zoom'
  | 'bringAllToFront';

interface Shortcut {
  /** Named as `Shell.setAccelerators` names keys. */
  shortcut?: string;
}

export type MenuEntry =
  | 'separator'
  | StandardItem
  | (Shortcut & { standard: StandardItem; run(): void })
  | (Shortcut & { label: string; hidden?: true; run(): void });

export interface Menu {
  title: string;
  entries: MenuEntry[];
}

export interface MenuActions {
  /** Tells the page of the window that the user works in. */
  tellPage(event: EventName): void;
  newWindow(): void;
  closeWindow(): void;
  reload(): void;
  openDeveloperTools(): void;
  quit(): void;
}

export function applicationMenu(platform: Platform, actions: MenuActions): Menu[] {
  const mac = platform === 'darwin';
  const modifier = mac ? 'Meta' : 'Ctrl';
  const key = (code: string) => `${modifier}+${code}`;
  const tell = (label: string, event: EventName, shortcut?: string) => ({
    label,
    shortcut,
    run: () => actions.tellPage(event),
  });
  const only = (condition: boolean, ...entries: MenuEntry[]) => (condition ? entries : []);

  const signOut = tell('Sign Out', 'onMenuSignOut');
  const quit: MenuEntry = {
    standard: 'quit',
    shortcut: platform === 'win32' ? undefined : key('KeyQ'),
    run: actions.quit,
  };

  const application: Menu = {
    title: APP_IDENTITY.appName,
    entries: [
      'about',
      'separator',
      tell('Settings…', 'onMenuToggleSettings', key('Comma')),
      'separator',
      signOut,
      'separator',
      'services',
      'separator',
      'hide',
      'hideOthers',
      'showAll',
      'separator',
      quit,
    ],
  };
  const file: Menu = {
    title: 'File',
    entries: [
      tell('New Thread', 'onMenuNewThread', key('KeyN')),
      { label: 'New Window', shortcut: key('Shift+KeyN'), run: actions.newWindow },
      tell('New Tab', 'onMenuNewTab', key('KeyT')),
      'separator',
      tell('Close Tab', 'onMenuCloseTab', key('KeyW')),
      { label: 'Close Window', shortcut: key('Shift+KeyW'), run: actions.closeWindow },
      ...only(!mac, 'separator', tell('Settings', 'onMenuToggleSettings', key('Comma')), signOut, 'separator', quit),
    ],
  };
  const edit: Menu = {
    title: 'Edit',
    entries: [
      'undo',
      'redo',
      'separator',
      'cut',
      'copy',
      'paste',
      'selectAll',
      'separator',
      tell('Find…', 'onMenuFind', key('KeyF')),
      tell('Find Next', 'onMenuFindNext', key('KeyG')),
      tell('Find Previous', 'onMenuFindPrevious', key('Shift+KeyG')),
    ],
  };
  const view: Menu = {
    title: 'View',
    entries: [
      tell('Back', 'onMenuNavigateBack', key('BracketLeft')),
      tell('Forward', 'onMenuNavigateForward', key('BracketRight')),
      'separator',
      { standard: 'reload', shortcut: key('KeyR'), run: actions.reload },
      {
        standard: 'toggleDeveloperTools',
        shortcut: key(mac ? 'Alt+KeyI' : 'Shift+KeyI'),
        run: actions.openDeveloperTools,
      },
      'separator',
      'actualSize',
      'zoomIn',
      'zoomOut',
      'separator',
      'toggleFullScreen',
    ],
  };
  const projectSwitcher: MenuEntry[] = [
    // The system would take these keys for its own windows before a page could see them.
    { ...tell('Cycle Projects Forward', 'onMenuProjectSwitcherCycle', key('Backquote')), hidden: true },
    { ...tell('Cycle Projects Backward', 'onMenuProjectSwitcherCycleBack', key('Shift+Backquote')), hidden: true },
  ];
  const window: Menu = {
    title: 'Window',
    entries: ['minimize', ...only(mac, 'zoom', 'separator', 'bringAllToFront', ...projectSwitcher)],
  };
  const help: Menu = { title: 'Help', entries: [tell('Report Issue…', 'onMenuReportIssue')] };
  return [...(mac ? [application] : []), file, edit, view, window, help];
}

/** What each shortcut of the menu does. */
export function shortcutsOf(menus: Menu[]): Map<string, () => void> {
  const shortcuts = new Map<string, () => void>();
  for (const entry of menus.flatMap((menu) => menu.entries)) {
    if (typeof entry !== 'string' && entry.shortcut) shortcuts.set(entry.shortcut, entry.run);
  }
  return shortcuts;
}
