import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { ConversationView } from '../conversation-view';
import '../../styles/app.css';

const THREAD = idOf(1);

async function showThread() {
  vi.stubGlobal('desktopBridge', { platform: 'linux' });
  const window = openTestWindow({ store: useStore, threads: [testThread(1, 0, { status: 'running' })] });
  const { unmount } = await render(
    <div className="fixed inset-0">
      <ConversationView threadId={THREAD} isActive isCovered={false} />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  return window;
}

const message = (text: string) => page.getByRole('log').getByText(text).element().closest('article') as Element;
const busy = page.getByText('Thinking...');

test('a message that is sent here glides to the top, and only then the agent is seen at work', async () => {
  const { domain } = await showThread();
  await expect.element(busy).toBeVisible();
  void domain().continueThread(THREAD, {
    prompt: 'Is the ferry on time?',
    files: [],
    attachments: [],
    imageBlobs: [],
  });
  await vi.waitFor(() => expect(message('Is the ferry').getAnimations()).toHaveLength(1));
  expect(busy.query()).toBeNull();
  await expect.element(busy).toBeVisible();
  expect(message('Is the ferry').getAnimations()).toEqual([]);
  expect(message('Is the ferry').getBoundingClientRect().top).toBeLessThan(20);
});

test('a message that comes from elsewhere is there at once', async () => {
  const { domain } = await showThread();
  domain().insertOptimisticUserMessage(THREAD, { eventId: 'elsewhere', content: 'And the next one?' });
  await expect.element(page.getByText('And the next one?')).toBeVisible();
  expect(message('And the next one?').getAnimations()).toEqual([]);
  expect(busy.query()).not.toBeNull();
});
