/*
 * Tests a subagent's tab in a browser, rendered through TabContent with a parent thread and one
 * child in the store. showSubagent sets this up and returns the handles by which the tests load
 * rows, scroll, and hide or show the tab. The feed calls are replaced by fakes that fetch nothing,
 * so a test decides when older history arrives. Several checks measure positions in pixels and so
 * depend on the imported styles and the fixed viewport.
 */
import type { ChatMessage, ChatMessageKind } from '@vorn/client-core/feed/chat-message';
import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KeptLayer } from '../components/ui/kept-layers';
import { steady } from '../components/ui/test-steady';
import { loadMarkdown } from '../markdown/markdown-view';
import { useStore } from '../store/app-store';
import { selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { openTestWindow } from '../store/test-window';
import { TabContent } from './tab-views';
import '../styles/app.css';

const [PARENT, CHILD] = [idOf(1), idOf(2)];

beforeEach(loadMarkdown);

function message(seq: number, type: 'user' | 'agent', content = `step ${seq}`): ChatMessage {
  const kind: ChatMessageKind = type === 'user' ? { type } : { type, aborted: false };
  return { id: `m${seq}`, kind, content, threadId: CHILD, timestamp: new Date(seq), seq };
}

/** Shows a subagent's tab. The rows of its log from `start` on are loaded. */
async function showSubagent(log: readonly ChatMessage[], start = 0, record: object = {}) {
  const child = { parent_task_id: PARENT, kind: 'subagent', prompt: 'Count the seats', ...record };
  const window = openTestWindow({ store: useStore, threads: [testThread(1, 0), testThread(2, 0, child)] });
  // The tab holds its feed only while the parent's panel is open, so the panel must be opened
  // first.
  window.app().setSidePanelOpen(PARENT, true);
  // An object, so that a test which has destructured it still sees later counts.
  const holds = { count: 0 };
  // Replaces the child's rows with those from `from` up to, but not including, `to`. With a log of
  // 90, load(60) stores rows 60 to 89 and reports older ones; load(0) stores all 90 and reports
  // none.
  const load = (from: number, to = log.length) =>
    window.setDomain({
      messagesByThread: new Map([[CHILD, new Map(log.slice(from, to).map((row) => [row.id, row]))]]),
      messagePagingByThread: new Map([[CHILD, { hasOlder: from > 0, loadingOlder: false, hasFailed: false }]]),
    });
  // The fakes must be in place before the render, as the tab takes its hold when it shows.
  // Scrolling up brings no rows, since loadMoreMessages just resolves to false.
  window.setDomain({
    holdThreadFeed: async () => void holds.count++,
    releaseThreadFeed: () => void holds.count--,
    loadMoreMessages: async () => false,
  });
  load(start);
  await page.viewport(500, 500);
  const id = crypto.randomUUID(); // names the place that the transcript comes back to
  const tab = (isActive = true) => (
    <div className="relative h-[500px]">
      <KeptLayer isActive={isActive}>
        <div className="flex h-full flex-col">
          <TabContent
            threadId={PARENT}
            tab={{ id, label: 'Seats', content: { kind: 'subagent', childId: CHILD } }}
            isActive={isActive}
          />
        </div>
      </KeptLayer>
    </div>
  );
  const screen = await render(tab());
  // Climbs from the log to the nearest box that scrolls, and looks it up anew at each call.
  const scroller = () => {
    let box = page.getByRole('log').element();
    while (getComputedStyle(box).overflowY !== 'auto') box = box.parentElement as HTMLElement;
    return box;
  };
  return {
    ...window,
    holds,
    load,
    // A wheel event sent by script scrolls nothing by itself, so the position is moved by hand
    // after it.
    wheel(distance: number) {
      scroller().dispatchEvent(new WheelEvent('wheel', { deltaY: distance }));
      scroller().scrollTop += distance;
    },
    show: (isActive: boolean) => screen.rerender(tab(isActive)),
    distanceFromEnd: () => scroller().scrollHeight - scroller().clientHeight - scroller().scrollTop,
  };
}

/**
 * The upper bound is left out: steps(1, 60) makes steps 1 to 59.
 */
const steps = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => message(from + index, 'agent'));

test('the task stands above its transcript once all of that is there, and nothing else is left out', async () => {
  // Each seq equals its index in the log, so a start of 60 makes 'Also on deck' the first loaded
  // row. It must not be left out in place of the task.
  const log = [
    message(0, 'user', 'Count the seats'),
    ...steps(1, 60),
    message(60, 'user', 'Also on deck'),
    ...steps(61, 90),
  ];
  const { load, wheel } = await showSubagent(log, 60);
  const task = page.getByText('Count the seats');
  await expect.element(page.getByText('step 89')).toBeInViewport();
  await expect.element(page.getByText('Also on deck')).toBeInTheDocument();
  expect(task.query()).toBeNull();

  // Away from the end, rows that are added above could push the text the reader is looking at.
  wheel(-700);
  const topOfStep = () => page.getByText('step 70').element().getBoundingClientRect().top;
  const top = await steady(topOfStep);
  load(0);
  await expect.poll(() => task.elements().length).toBe(1);
  await expect.element(page.getByText('step 1', { exact: true })).toBeInTheDocument();
  // Sixty more rows now stand above, yet step 70 may have moved by less than half a pixel.
  expect(topOfStep()).toBeCloseTo(top, 0);
});

// One row is left when the card replaces the first message, two when there is no task to put on a
// card.
test.each([
  ['Before <user_query>\n  Count the\n  seats \n</user_query> after', 'Count the\n  seats', 1],
  ['Count <b>all</b> seats', 'Count <b>all</b> seats', 1],
  ['<user_query> </user_query>', null, 2],
  ['', null, 2],
])('of the prompt %j, the card shows %j', async (prompt, card, rowCount) => {
  await showSubagent([message(0, 'user', 'As it was sent'), message(1, 'agent')], 0, { prompt });
  await expect.element(page.getByText('step 1')).toBeVisible();
  expect(document.querySelectorAll('[data-row]')).toHaveLength(rowCount);
  // Without a task card, the first element of this class is the user's message, which shows that
  // it was kept.
  expect(document.querySelector('.rounded-card')?.textContent).toBe(card ?? 'As it was sent');
});

test('a tab comes back to where it was left, and lets its subagent go meanwhile', async () => {
  const { holds, show, wheel, distanceFromEnd, app } = await showSubagent(steps(0, 90));
  await expect.poll(distanceFromEnd).toBe(0);
  expect(holds.count).toBe(1);
  await expect.poll(() => document.querySelectorAll('[data-row]').length).toBe(90);
  wheel(-700);
  await expect.element(page.getByRole('button', { name: 'Scroll to bottom' })).toBeVisible();
  const left = await steady(distanceFromEnd); // rows that have come into view get their height
  await show(false);
  await expect.poll(() => holds.count).toBe(0);
  await show(true);
  await expect.poll(() => holds.count).toBe(1);
  expect(distanceFromEnd()).toBeCloseTo(left, 0);
  // Closing the panel releases the feed too, though the tab itself is still active.
  app().setSidePanelOpen(PARENT, false);
  await expect.poll(() => holds.count).toBe(0);
});

test('a subagent can be stopped, and its end is told', async () => {
  // A start 65 seconds ago leaves almost five seconds for the check before the text would reach 1m
  // 10s.
  const running = { status: 'running', created_at: new Date(Date.now() - 65_000).toISOString(), completed_at: null };
  const { calls, domain } = await showSubagent(steps(0, 3), 0, running);
  await expect.element(page.getByText(/Running for 1m 0\ds/)).toBeVisible();
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.poll(() => calls.map(({ path }) => path)).toContain(`/api/tasks/${CHILD}/cancel`);
  // Equal times give no duration, so the exact text is the outcome alone.
  const ends = [
    { status: 'cancelled', seconds: 12, text: 'Stopped by user in 12s' },
    { status: 'failed', seconds: 0, text: 'Failed' },
    { status: 'suspended', seconds: 0, text: '—' },
  ];
  for (const [index, { status, seconds, text }] of ends.entries()) {
    const end = { status, created_at: timeOf(0), completed_at: timeOf(seconds) };
    domain().upsertThread(testThread(2, index + 1, { parent_task_id: PARENT, kind: 'subagent', ...end }));
    await expect.element(page.getByText(text, { exact: true })).toBeVisible();
  }
});

test('what a subagent mentions opens in the panel in which it shows', async () => {
  const { app } = await showSubagent([message(0, 'agent', 'See ⟦file:/srv/seats.csv⟧.')]);
  await page.getByRole('button', { name: 'seats.csv' }).click();
  // The subagent's own tab is rendered directly and isn't in the parent's list, so the file is the
  // one tab there.
  expect(selectSidePanelForThread(app(), PARENT).tabs.map(({ label }) => label)).toEqual(['seats.csv']);
});
