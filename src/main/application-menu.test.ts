import type { MenuEntry } from '@vorn/shell/menu';
import { expect, test } from 'vitest';
import { createMenu } from './application-menu';

const noop = () => {};
const actions = {
  newWindow: noop,
  closeWindow: noop,
  reloadWindow: noop,
  checkForUpdates: noop,
  quit: noop,
};

function nameOf(entry: MenuEntry) {
  if (typeof entry === 'string') return entry;
  return 'label' in entry ? entry.label : entry.standard;
}

test('settings, sign-out and quit stand where each platform expects them', () => {
  const own = ['Settings', 'Settings…', 'Sign Out', 'quit'];
  const places = (platform: 'darwin' | 'linux') =>
    createMenu(platform, actions).map(({ title, entries }) => [
      title,
      ...entries.map(nameOf).filter((name) => own.includes(name)),
    ]);
  expect(places('darwin')).toEqual([
    ['Vorn Dev', 'Settings…', 'Sign Out', 'quit'],
    ['File'],
    ['Edit'],
    ['View'],
    ['Window'],
    ['Help'],
  ]);
  expect(places('linux')).toEqual([['File', 'Settings', 'Sign Out', 'quit'], ['Edit'], ['View'], ['Window'], ['Help']]);
});
