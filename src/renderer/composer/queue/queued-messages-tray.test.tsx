import { queuedMessage } from '@vorn/client-core/sending/test-sending';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { tapEndOf } from '../../components/ui/clicks/test-taps';
import { passTime, SETTLE_MS } from '../../keys/settled';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { QueuedMessagesTray } from './queued-messages-tray';
import '../../styles/app.css';

const threadId = idOf(1);
const [one, two, three] = ['One', 'Two', 'Three'].map((text, index) => queuedMessage(text, index + 1));

beforeEach(() => page.viewport(720, 480));

/** Renders the tray above a composer. The gateway never answers, so that changes stay as the user made them. */
async function showTray({ messages = [one, two, three], status = 'running' } = {}) {
  const window = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1, { status })],
    answer: () => new Promise(() => {}),
  });
  window.domain().bootstrapQueue(
    threadId,
    messages.filter((row) => row !== undefined),
  );
  const { unmount } = await render(
    <div className="flex h-100 flex-col">
      <div className="grow" data-testid="transcript" />
      <QueuedMessagesTray threadId={threadId} slot={`thread:${threadId}`} />
      <textarea aria-label="Message" />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  return {
    ...window,
    take: (row = one) => window.domain().pruneQueuedOnPromotion(threadId, row?.id ?? ''),
    changes: () =>
      window.calls
        .filter(({ method }) => method === 'PATCH' || method === 'DELETE')
        .map(({ method, path, body }) => [method, path.split('/').at(-1), body].filter(Boolean)),
  };
}

const row = (text: string) => page.getByRole('listitem').filter({ hasText: text });
const button = (text: string, name: string) => row(text).getByRole('button', { name });
const texts = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((item) => item.textContent);
const aMoment = () => new Promise((passed) => setTimeout(passed, 100));

test.each([
  { status: 'running', head: '3 Queued ⏎ to Steer', first: 'One⏎', handles: 2 },
  { status: 'cancelled', head: 'Paused ⏎ to Resume', first: 'One', handles: 3 },
])('a $status thread says "$head"', async ({ status, head, first, handles }) => {
  const steered = queuedMessage('One', 1, { state: 'steered', steered_at: '2026-03-01T10:00:00.000Z' });
  await showTray({ messages: [steered, queuedMessage('', 2), queuedMessage('log '.repeat(250_000), 3)], status });
  await expect.element(page.getByText(head)).toBeVisible();
  expect(texts().slice(0, 2)).toEqual([first, '(empty)']);
  expect(texts()[2]?.length).toBeLessThan(1000);
  expect(page.getByRole('button', { name: 'Reorder' }).elements()).toHaveLength(handles);
});

test('a double click removes one message', async () => {
  const { changes } = await showTray();
  await button('Two', 'Remove').dblClick();
  await aMoment();
  expect(texts()).toEqual(['One', 'Three']);
  expect(changes()).toEqual([['DELETE', two?.id]]);
});

test('a tap at the end of a row shows its buttons, and the next one removes the message', async () => {
  const { changes } = await showTray();
  await tapEndOf(row('Two').element());
  await expect.poll(() => button('Two', 'Remove').element().checkVisibility({ opacityProperty: true })).toBe(true);
  expect(changes()).toEqual([]);
  passTime(SETTLE_MS);
  await tapEndOf(row('Two').element());
  await expect.poll(changes).toEqual([['DELETE', two?.id]]);
});

test('all can be done by keys, and the focus stays near', async () => {
  const { take, changes } = await showTray();
  const focusRequests = useStore.getState().chatComposerFocusGeneration;
  const focused = () => {
    const element = document.activeElement;
    return `${element?.ariaLabel} ${element?.closest('li')?.textContent}`;
  };
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(button('One', 'Edit')).toHaveFocus();
  expect(button('One', 'Edit').element().checkVisibility({ opacityProperty: true })).toBe(true);

  take(); // the agent takes the message just before the user presses
  await expect.poll(focused).toBe('Reorder Two');
  await userEvent.keyboard('{Enter}{ArrowDown}');
  await expect.poll(texts).toEqual(['Three', 'Two']);
  expect(focused()).toBe('Reorder Two');
  expect(changes()).toEqual([['PATCH', two?.id, { after: three?.id }]]);

  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter>3/}');
  await expect.poll(texts).toEqual(['Three']);
  expect(focused()).toBe('Remove Three');
  await userEvent.keyboard('{Enter}');
  await expect.poll(texts).toEqual([]);
  expect(useStore.getState().chatComposerFocusGeneration).toBe(focusRequests + 1);
});

test('whoever is about to remove a message still is when its edit has been saved', async () => {
  const { domain } = await showTray({ messages: [queuedMessage('One', 1, { locked: true })] });
  (button('One', 'Remove').element() as HTMLElement).focus();
  domain().ingestQueuedMessage(threadId, queuedMessage('One, edited', 1, { id: one?.id }));
  await expect.element(button('One, edited', 'Edit')).toBeInTheDocument();
  await expect.element(button('One, edited', 'Remove')).toHaveFocus();
});

test('a row is not dragged above what the agent takes first', async () => {
  const steered = queuedMessage('Now', 0, { state: 'steered', steered_at: '2026-03-01T10:00:00.000Z' });
  const { changes } = await showTray({ messages: [steered, one, three] });
  const handle = button('Three', 'Reorder');
  await handle.hover();
  const { x, y } = handle.element().getBoundingClientRect();
  const at = (type: string, clientY: number) =>
    new PointerEvent(type, { bubbles: true, button: 0, clientX: x, clientY });
  handle.element().dispatchEvent(at('pointerdown', y));
  dispatchEvent(at('pointermove', y - 200));
  await vi.waitFor(() => expect(row('One').element()).toHaveStyle({ translate: '0px 34px' }));
  dispatchEvent(at('pointerup', y - 200));
  await expect.poll(texts).toEqual(['Now⏎', 'Three', 'One']);
  expect(changes()).toEqual([['PATCH', three?.id, { before: one?.id }]]);
});
