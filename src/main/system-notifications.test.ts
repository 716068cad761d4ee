import type { NotificationOptions } from '@vorn/shell/desktop';
import { beforeEach, expect, test, vi } from 'vitest';
import { Bridge } from './bridge';
import { FakeShell, type FakeWindow } from './fake-shell';
import { HeldClicks } from './held-clicks';
import { SystemNotifications } from './system-notifications';

let shell: FakeShell;
let page: FakeWindow;
let other: FakeWindow;
/** The notifications on the screen, the oldest first. */
let shown: NotificationOptions[];

beforeEach(async () => {
  shell = new FakeShell();
  page = await shell.createWindow({ path: '/' });
  other = await shell.createWindow({ path: '/' });
  shown = [];
  const bridge = new Bridge(shell);
  new SystemNotifications({
    bridge,
    shell,
    clicks: new HeldClicks(bridge),
    desktop: {
      notify(notification) {
        shown.push(notification);
        return {
          close() {
            shown = shown.filter((one) => one !== notification);
            notification.onClose();
          },
        };
      },
    },
    summonWindow: async () => other,
  });
});

const show = (threadId: string, body: unknown = 'text') =>
  shell.call(page, 'showSystemNotification', { threadId, title: 'Done', body });
const bodies = () => shown.map((notification) => notification.body);

test('a thread has one notification, the newest, until its page takes it back', async () => {
  await show('a', 'first');
  await show('b', 'of b');
  await show('a', 'second');
  await show('c', null);
  expect(bodies()).toEqual(['of b', 'second']);
  await shell.call(page, 'closeSystemNotification', 'a');
  expect(bodies()).toEqual(['of b']);
});

test('nothing shows while any window has the focus', async () => {
  other.focused = true;
  await show('a');
  expect(shown).toEqual([]);
});

test('a click opens the thread in the window that told of it', async () => {
  await shell.call(page, 'takePendingTrayActions');
  page.state = 'minimized';
  await show('a');
  shown[0]?.onClick();
  await vi.waitFor(() => expect(page.sent).toEqual([['onSystemNotificationClicked', { threadId: 'a' }]]));
  expect([page.state, page.focused]).toEqual(['normal', true]);
});

test('a click for a closed window reaches the next page that listens, before its tray actions', async () => {
  await show('a');
  await page.close();
  shown[0]?.onClick();
  await vi.waitFor(async () => {
    await shell.call(other, 'takePendingTrayActions');
    expect(other.sent).toEqual([['onSystemNotificationClicked', { threadId: 'a' }]]);
  });
});
