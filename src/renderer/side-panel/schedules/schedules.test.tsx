import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { Server } from 'lucide-react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { openTestWindow } from '../../store/test-window';
import { sampleAutomation, sampleJob, sampleTimer } from '../rows/sample-work';
import { AutomationRow } from './automation-row';
import { AutomationTabView } from './automation-tab-view';
import { RunChip } from './run-chip';
import { TimerRow } from './timer-row';
import { TimerTabView } from './timer-tab-view';
import '../../styles/app.css';

const THREAD = idOf(1);
const NOTHING = { onOpen() {}, onCancel() {} };

/** Opens the panel with a gateway that refuses everything. */
function openPanel() {
  const opened = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    answer() {
      throw new Error('refused');
    },
  });
  return {
    ...opened,
    tabs: () => selectSidePanelForThread(opened.app(), THREAD).tabs.map(({ content }) => content),
    toasts: () => opened.app().toasts.map(({ title }) => title),
  };
}

test('what is due tomorrow is due today once it is midnight, and counts down at the end', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 21, 23, 50), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const due = new Date(2026, 4, 22, 0, 5).toISOString();
  const updatedAt = new Date().toISOString();
  await render(
    <>
      <TimerRow trigger={sampleTimer('Tides', due, { updatedAt })} {...NOTHING} />
      <AutomationRow automation={sampleAutomation('Feed', { nextRunAt: due })} {...NOTHING} />
    </>,
  );
  const ring = () => document.querySelector('circle[stroke-dasharray]');
  const left = () => Number.parseFloat(getComputedStyle(ring() as Element).strokeDashoffset);
  await expect.poll(() => page.getByText('Tomorrow 12:05 AM').length).toBe(2);
  vi.advanceTimersByTime(10 * 60_000);
  await expect.poll(() => page.getByText('Today 12:05 AM').length).toBe(2);
  vi.advanceTimersByTime(5 * 60_000 - 10_000);
  expect(ring()).toBeNull();
  vi.advanceTimersByTime(4000);
  await expect.poll(ring).not.toBeNull();
  expect(left()).toBeGreaterThan(0.35);
  vi.advanceTimersByTime(6000);
  await expect.poll(ring).toBeNull();
  vi.useRealTimers();
});

test('a command that is cut off can be unfolded, and its run opened', async () => {
  await page.viewport(1000, 600);
  const open = vi.fn();
  const chip = (width: number, rest: Partial<Parameters<typeof RunChip>[0]> = {}) => (
    <div style={{ width }}>
      <RunChip
        {...{ command: `node feed.js ${'--quiet '.repeat(10)}`, running: false, runningJob: null, onOpenRun: null }}
        {...{ deviceName: 'Harbour server', DeviceIcon: Server, ...rest }}
      />
    </div>
  );
  const { rerender } = await render(chip(900));
  expect(page.getByRole('button').query()).toBeNull();
  await rerender(chip(300));
  const command = page.getByText('node feed.js');
  const height = () => command.element().getBoundingClientRect().height;
  const folded = height();
  await page.getByRole('button', { name: 'Show full command' }).click();
  await expect.poll(height).toBeGreaterThan(folded);
  await page.getByRole('button', { name: 'Collapse command' }).click();
  await expect.poll(height).toBe(folded);

  await rerender(chip(900, { running: true, onOpenRun: open }));
  await expect.element(page.getByText('Running', { exact: true })).toBeVisible();
  await expect.poll(() => page.getByRole('button').query()).toBeNull();
  const runningJob = { startedAt: new Date().toISOString(), endedAt: null };
  await rerender(chip(900, { running: true, runningJob, onOpenRun: open }));
  await page.getByRole('button', { name: /Running · \ds/ }).click();
  expect(open).toHaveBeenCalledOnce();
});

test('a timer is over only when the gateway says so', async () => {
  const { domain, setDomain, toasts } = openPanel();
  const timer = sampleTimer('  ', '2030-01-02T03:04:05Z', { note: 'Ask Ines' });
  await render(<TimerTabView threadId={THREAD} triggerId={timer.id} />);
  await expect.element(page.getByRole('status', { name: 'Loading' })).toBeInTheDocument();
  setDomain({ threadsSynced: true, triggersSynced: new Set([THREAD]) });
  await expect.element(page.getByText('This timer is no longer armed')).toBeVisible();

  domain().upsertTrigger(timer);
  await expect.element(page.getByRole('heading', { name: 'Jan 2, 2030' })).toBeVisible();
  await expect.element(page.getByText('Ask Ines')).toBeVisible();
  expect(page.getByText('Repeats').query()).toBeNull();
  await page.getByRole('button', { name: 'Cancel timer' }).click();
  await expect.poll(toasts).toEqual(['Failed to cancel timer']);
  await expect.element(page.getByText('Ask Ines')).toBeVisible();

  const later = new Date(Date.now() + 1000).toISOString();
  domain().upsertTrigger({ ...timer, status: 'fired', updatedAt: later });
  await expect
    .element(page.getByText(/^It reached its deadline \(Jan 2, 2030, .*\) and woke the agent\.$/))
    .toBeVisible();
});

test('an automation tells of its runs until it is stopped', async () => {
  const { domain, setDomain, toasts, tabs } = openPanel();
  const automation = sampleAutomation('Feed', { runsTotal: 3, consecutiveFailures: 1, runningJobHandle: 'now' });
  const rowOf = (label: string) => page.getByText(label, { exact: true }).element().parentElement?.textContent;
  await render(<AutomationTabView threadId={THREAD} automationId={automation.id} />);
  await expect.element(page.getByRole('status', { name: 'Loading' })).toBeInTheDocument();
  domain().upsertAutomation(automation);
  await expect.element(page.getByText('Every 15 minutes')).toBeVisible();
  expect([rowOf('Next run'), rowOf('Runs')]).toEqual(['Next runNow', 'Runs3 runs · last failed to run']);

  const now = new Date().toISOString();
  const ofFeed = { automationId: automation.id, endedAt: null };
  const before = sampleJob('npm run old', ofFeed);
  const run = sampleJob('npm run feed', { ...ofFeed, status: 'running', handle: 'now', startedAt: now });
  for (const job of [before, sampleJob('npm test'), run]) domain().upsertJob(job);
  await page.getByRole('button', { name: /^Running · / }).click();
  expect(tabs()).toEqual([{ kind: 'job', jobId: run.id }]);
  expect(page.getByText('Runs', { exact: true }).query()).toBeNull();
  await page.getByRole('button', { name: '3 runs · last failed to run' }).click();
  await expect.element(page.getByRole('button', { name: 'npm run old' })).toBeVisible();
  const commands = page.getByRole('button', { name: /^npm/ }).elements();
  expect(commands.map((card) => card.parentElement?.textContent)).toEqual([
    expect.stringContaining('npm run feed'),
    expect.stringContaining('npm run old'),
  ]);

  await page.getByRole('button', { name: 'Stop automation' }).click();
  await expect.poll(toasts).toEqual(['Failed to stop automation']);
  await expect.element(page.getByText('Every 15 minutes')).toBeVisible();
  domain().removeAutomation(automation.id);
  setDomain({ threadsSynced: true, automationsSynced: new Set([THREAD]) });
  await expect.element(page.getByText('This automation is no longer running')).toBeVisible();
});
