import { setImmediate } from 'node:timers/promises';
import type { MenuItem } from '@vorn/shell/desktop';
import { expect, test } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell } from './fake-shell';
import { HeldClicks } from './held-clicks';
import { Tray, threadLabel } from './tray';

async function openTray() {
  const shell = new FakeShell();
  const page = await shell.createWindow({ path: '/' });
  const bridge = new Bridge(shell);
  let menu: MenuItem[] = [];
  const tray = new Tray({
    bridge,
    clicks: new HeldClicks(bridge),
    desktop: {
      async setTray(shown) {
        menu = shown.menu;
        return true;
      },
    },
    resourcesDir: 'resources',
    summonWindow: async () => page,
    quit() {},
  });
  await tray.show();
  return {
    shell,
    page,
    labels: () => menu.map((item) => item.label),
    item: (label: string) => menu.find((item) => item.label === label),
  };
}
const fixedItems = [undefined, 'New Thread', undefined, 'Open Vorn Dev', 'Settings', 'Quit'];
const threads = (...titles: string[]) => titles.map((title, index) => ({ id: `t${index + 1}`, title }));

test('the menu lists the recent threads, the first five directly', async () => {
  const { shell, page, labels, item } = await openTray();
  expect(labels()).toEqual(['Recent Chats', 'No recent chats', ...fixedItems]);

  const recentThreads = threads('1', '2', '3', '4', '5', '6', '7');
  await shell.call(page, 'updateTrayState', { recentThreads: [{ id: 't0', title: null }, ...recentThreads] });
  expect(labels()).toEqual(['Recent Chats', '1', '2', '3', '4', '5', 'View More (2)', ...fixedItems]);
  expect(item('View More (2)')?.submenu?.map((further) => further.label)).toEqual(['6', '7']);

  await shell.call(page, 'updateTrayState', null);
  expect(labels()).toContain('1');
});

test('a choice waits until the page listens, also while it loads again or is dead', async () => {
  const { shell, page, item } = await openTray();
  await shell.call(page, 'updateTrayState', { recentThreads: threads('one') });
  const choose = async (label: string) => {
    item(label)?.click?.();
    await setImmediate(); // a window is focused before the click is delivered
  };
  const takePending = () => shell.call(page, 'takePendingTrayActions');

  await choose('one');
  await choose('Settings');
  expect(await takePending()).toEqual([{ type: 'open-thread', id: 't1' }, { type: 'open-settings' }]);
  await choose('New Thread');
  expect(page.sent).toEqual([['onTrayAction', { type: 'new-thread' }]]);

  page.happen('gone', 'crashed', 11);
  await choose('New Thread');
  page.happen('loading');
  await choose('Settings');
  expect(page.sent).toHaveLength(1);
  expect(await takePending()).toEqual([{ type: 'new-thread' }, { type: 'open-settings' }]);
  expect(await takePending()).toEqual([]);
});

test.each([
  [' a\n\tb ', 'a b'],
  [' \n ', 'Untitled'],
  ['x'.repeat(40), 'x'.repeat(40)],
  ['x'.repeat(41), `${'x'.repeat(39)}…`],
  [`${'x'.repeat(38)}🎉🎉`, `${'x'.repeat(38)}…`],
])('a thread called %j shows as %j', (title, label) => {
  expect(threadLabel(title)).toBe(label);
});
