import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Modal } from '../components/ui/dialogs/modal';
import { useStore } from '../store/app-store';
import { SessionScope } from '../store/session/session-scope';
import { openTestWindow } from '../store/test-window';
import { useKeyboardShortcuts } from './keyboard-shortcuts';

afterEach(cleanup);

function Shortcuts() {
  useKeyboardShortcuts();
  return null;
}

async function open({ inDialog = false } = {}) {
  const { app } = openTestWindow({ store: useStore, threads: [testThread(1, 1), testThread(2, 2)] });
  app().openPage({ type: 'thread', id: idOf(1) });
  await render(
    <SessionScope>
      <Shortcuts />
      {inDialog && <Modal onClose={() => {}}>Report an issue</Modal>}
    </SessionScope>,
  );
  return app;
}

test('keys lead to workspaces by their number, and hide the sidebar', async () => {
  const app = await open();
  await userEvent.keyboard('{Control>}1{/Control}');
  expect(app().currentThreadId).toBe(idOf(2));
  const isCollapsed = app().leftSidebarCollapsed;
  await userEvent.keyboard('{Control>}b{/Control}');
  expect(app().leftSidebarCollapsed).toBe(!isCollapsed);
});

test('new tabs, back and forward also take the key that the menu leaves', async () => {
  const app = await open();
  const [first] = app().tabs;
  await userEvent.keyboard('{Meta>}t{/Meta}');
  const opened = app().selectedTabId;
  expect(app().tabs).toHaveLength(2);
  await userEvent.keyboard('{Meta>}[[{/Meta}');
  expect(app().selectedTabId).toBe(first?.id);
  await userEvent.keyboard('{Meta>}]{/Meta}');
  expect(app().selectedTabId).toBe(opened);
});

test('what lies under a dialog stays as it is', async () => {
  const app = await open({ inDialog: true });
  app().toggleCheckedThread(idOf(1));
  const before = app();
  await userEvent.keyboard('{Control>}1b{/Control}{Escape}');
  expect(app()).toBe(before);
});

test('Escape clears the ticks', async () => {
  const app = await open();
  app().toggleCheckedThread(idOf(1));
  await userEvent.keyboard('{Escape}');
  expect(app().checkedThreadIds.size).toBe(0);
});
