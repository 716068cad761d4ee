import { expect, test, vi } from 'vitest';
import { applicationMenu, type MenuEntry, shortcutsOf } from './application-menu';

function menuOf(platform: 'darwin' | 'linux' | 'win32') {
  const actions = {
    tellPage: vi.fn(),
    newWindow: vi.fn(),
    closeWindow: vi.fn(),
    reload: vi.fn(),
    openDeveloperTools: vi.fn(),
    quit: vi.fn(),
  };
  return { actions, menus: applicationMenu(platform, actions) };
}

function nameOf(entry: MenuEntry) {
  if (typeof entry === 'string') return entry;
  return 'label' in entry ? entry.label : entry.standard;
}

test('settings, sign-out and quit stand where each platform expects them', () => {
  const own = ['Settings', 'Settings…', 'Sign Out', 'quit'];
  const places = (platform: 'darwin' | 'linux') =>
    menuOf(platform).menus.map(({ title, entries }) => [
      title,
      ...entries.map(nameOf).filter((name) => own.includes(name)),
    ]);
  expect(places('darwin')).toEqual([
    ['Vorn', 'Settings…', 'Sign Out', 'quit'],
    ['File'],
    ['Edit'],
    ['View'],
    ['Window'],
    ['Help'],
  ]);
  expect(places('linux')).toEqual([['File', 'Settings', 'Sign Out', 'quit'], ['Edit'], ['View'], ['Window'], ['Help']]);
});

test('shortcuts do what their items do, hidden ones included', () => {
  const linux = menuOf('linux');
  shortcutsOf(linux.menus).get('Ctrl+Shift+KeyG')?.();
  shortcutsOf(linux.menus).get('Ctrl+Shift+KeyN')?.();
  expect(linux.actions.tellPage.mock.calls).toEqual([['onMenuFindPrevious']]);
  expect(linux.actions.newWindow).toHaveBeenCalledOnce();

  const mac = menuOf('darwin');
  shortcutsOf(mac.menus).get('Meta+Shift+Backquote')?.();
  expect(mac.actions.tellPage.mock.calls).toEqual([['onMenuProjectSwitcherCycleBack']]);
});
