/*
 * Tests the job and subagent rows in a real browser, since they depend on layout, scrolling, focus
 * and what is in view. Job tests go through `showJobs`, which opens a window on the shared app
 * store and draws the rows in a box that scrolls. Opened tabs are read back from that store, and
 * requests from the calls that the test window records. The test of running time swaps the clock,
 * and the last test swaps the feed functions of the domain to see which feeds are held.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import type { VJob } from '@vorn/gateway-api/jobs';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { openTestWindow } from '../../store/test-window';
import { JobElapsed } from './job-elapsed';
import { JobRows } from './job-rows';
import { sampleJob } from './sample-work';
import { SubagentPanelSection } from './subagent-cards';
import '../../styles/app.css';

const THREAD = idOf(1);
/**
 * Reads the store anew on every call, so it can be used before and after a click.
 */
const tabs = () => selectSidePanelForThread(useStore.getState(), THREAD).tabs.map(({ label }) => label);

/**
 * Opens the window before the rows are rendered, since they read the store. Returns what
 * `openTestWindow` gave, from which tests take the calls and the app state.
 */
async function showJobs(jobs: readonly VJob[]) {
  const opened = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    // Refuses requests, so a cancelled job ends in an error toast that a test can wait for.
    answer() {
      throw new Error('refused');
    },
  });
  // A fixed size keeps the number of rows in view, and so the number drawn, the same from run to
  // run.
  await page.viewport(500, 600);
  await render(
    <div className="h-[600px] overflow-y-auto">
      <JobRows threadId={THREAD} jobs={jobs} />
    </div>,
  );
  return opened;
}

test('keys and clicks open a job, and its stop control stops it and opens nothing', async () => {
  const job = sampleJob('npm run dev', { status: 'running', endedAt: null });
  const { calls, app } = await showJobs([job, sampleJob('npm test')]);
  await page.getByRole('button', { name: 'Cancel job' }).click();
  await expect.poll(() => app().toasts.map(({ title }) => title)).toEqual(['Failed to cancel job']);
  // One request went out and no tab was opened, so the click on the stop control did not also
  // count as a click on the card around it.
  expect([calls.map(({ path }) => path), tabs()]).toEqual([[`/api/jobs/${job.id}/cancel`], []]);

  // Focus is still on the stop control of the first job, so Tab goes on to the card of the second.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(tabs()).toEqual(['npm test']);
  await page.getByText('Running · ').click({ force: true }); // the card's button covers the text
  expect(tabs()).toEqual(['npm test', 'npm run dev']);
});

test('screen readers say that a job runs, and not again each second', async () => {
  await showJobs([sampleJob('npm run dev', { status: 'running', endedAt: null }), sampleJob('npm test')]);
  const card = (name: string) => page.getByRole('button', { name, exact: true });
  // The string must match in full. A time within it would change each second and could be read out
  // again and again.
  await expect.element(card('npm run dev')).toHaveAccessibleDescription('Running');
  await expect.element(card('npm test')).toHaveAccessibleDescription(/^Completed in \d/);
});

test('thousands of jobs have their room at once, and are drawn as somebody comes near', async () => {
  // Counts the cards that are really drawn, by the button directly inside each.
  const cards = () => document.querySelectorAll('.rounded-card > button').length;
  await showJobs(Array.from({ length: 2000 }, (_, index) => sampleJob(`job ${index}`)));
  // A job takes 66 pixels with its gap, and the last has no gap of 6 after it: 2000 * 66 - 6 =
  // 131,994. The full height must be there before the cards are, or the scrollbar would jump.
  expect(document.querySelector('.overflow-y-auto')?.scrollHeight).toBe(2000 * 66 - 6);
  expect(cards()).toBeLessThan(200);
  // Further than the content is high, so the browser stops at the end.
  document.querySelector('.overflow-y-auto')?.scrollTo(0, 1e6);
  await expect.element(page.getByRole('button', { name: 'job 1999' })).toBeInViewport();
});

test('the time of a running job goes on while it is in view', async () => {
  // `setTimeout` is left real, as the polling of `expect` needs time to pass by itself.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  // 59.6 seconds ago, which shows as 59s, since a part of a second is dropped. Three seconds later
  // it is 62.6, shown as 1m 02s.
  const startedAt = new Date(Date.now() - 59_600).toISOString();
  await page.viewport(500, 600);
  await render(
    <div className="h-[600px] overflow-y-auto" data-testid="box">
      <p className="h-[5000px]" data-testid="near">
        <JobElapsed startedAt={startedAt} endedAt={null} />
      </p>
      <p data-testid="far">
        <JobElapsed startedAt={startedAt} endedAt={null} />
      </p>
      <JobElapsed startedAt={startedAt} endedAt={new Date(0).toISOString()} />
    </div>,
  );
  // One timer for three times: the first is in view, the second lies below 5000 pixels of text,
  // and the third has ended.
  await expect.poll(vi.getTimerCount).toBe(1);
  vi.advanceTimersByTime(3000);
  await expect.element(page.getByTestId('near')).toHaveTextContent('1m 02s');
  // Still the text of its first render, as nothing has ticked for it.
  expect(page.getByTestId('far').element().textContent).toBe('59s');
  // The clock does not move here. The time catches up because it is reckoned from the start and
  // not counted up tick by tick.
  page.getByTestId('box').element().scrollTo(0, 9000);
  await expect.element(page.getByTestId('far')).toHaveTextContent('1m 02s');
  vi.useRealTimers();
});

test('the feed of a subagent is held while its card shows that it works', async () => {
  const fields = { parent_task_id: THREAD, kind: 'subagent', completed_at: null };
  const { domain, setDomain } = openTestWindow({
    store: useStore,
    threads: [
      testThread(1, 0),
      testThread(2, 0, { ...fields, status: 'running', title: 'Count the seats' }),
      testThread(3, 0, { ...fields, status: 'completed', title: 'Read the rules' }),
    ],
  });
  // The feeds held at the moment. A feed held twice would be in the list twice and fail the
  // comparisons below.
  const held: string[] = [];
  setDomain({
    holdThreadFeed: async (id) => void held.push(id),
    releaseThreadFeed: (id) => void held.splice(held.indexOf(id), 1),
  });
  // Both sections get this same set and function on each render, so only the `hidden` attribute
  // changes between them.
  const members = new Set([THREAD]);
  const parentLabelFor = () => 'Ferry';
  const sections = (
    <>
      <SubagentPanelSection variant="running" threadId={THREAD} memberIds={members} parentLabelFor={parentLabelFor} />
      <hr />
      <SubagentPanelSection variant="finished" threadId={THREAD} memberIds={members} parentLabelFor={parentLabelFor} />
    </>
  );
  const { rerender } = await render(<div>{sections}</div>);
  // The completed subagent has a card too, but its feed isn't held.
  await expect.poll(() => held).toEqual([idOf(2)]);
  await expect.element(page.getByText('Starting up')).toBeVisible();
  // Hiding leaves the cards mounted, so the release must come from their going out of view and not
  // from an unmount.
  await rerender(<div hidden>{sections}</div>);
  await expect.poll(() => held).toEqual([]);
  await rerender(<div>{sections}</div>);
  await expect.poll(() => held).toEqual([idOf(2)]);

  // The subagent moves from the running section to the finished one. `completed_at` is still null,
  // so its status is the bare word, without a duration.
  domain().upsertThread(testThread(2, 5, { ...fields, status: 'failed', title: 'Count the seats' }));
  await expect.element(page.getByText('Failed')).toBeVisible();
  expect(held).toEqual([]);
  // The card is named by title and parent label, while the tab gets the title alone.
  await page.getByRole('button', { name: 'Count the seats · Ferry' }).click();
  expect(tabs()).toEqual(['Count the seats']);
});
