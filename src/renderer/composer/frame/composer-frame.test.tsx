import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import type { VDevice } from '@vorn/gateway-api/devices';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { formatTimeUntil, useTimeUntil } from '../../components/ui/time-until';
import { passTime, SETTLE_MS } from '../../keys/settled';
import { useStore } from '../../store/app-store';
import type { SessionState } from '../../store/session/session-state';
import { openTestWindow } from '../../store/test-window';
import { ComposerFrame } from './composer-frame';
import { useStableConnectionStatus } from './connection-status';
import '../../styles/app.css';

const THREAD = idOf(1);
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
const timer = (deadline: string, recurrence: object | null = null) => ({
  kind: 'timer',
  threadId: THREAD,
  deadline,
  recurrence,
});
const automation = (nextRunAt: string | null, runningJobHandle: string | null = null) => ({
  threadId: THREAD,
  nextRunAt,
  runningJobHandle,
});
const job = (status: string) => ({ status, originThreadId: THREAD, inner: { toolName: 'bash' }, createdAt: '' });
const device = (deviceId: string, more: Partial<VDevice> = {}) =>
  ({ deviceId, isOnline: true, isWorker: false, friendlyName: deviceId, formFactor: 'laptop', ...more }) as VDevice;

/** Types records of which only the fields that the frame reads are there. */
const rows = (state: { [Name in keyof SessionState]?: unknown }) => state as Partial<SessionState>;

function openThread(state: Parameters<typeof rows>[0] = {}) {
  const testWindow = openTestWindow({
    store: useStore,
    threads: [
      testThread(1, 0, { status: 'running' }),
      testThread(2, 0, { status: 'running', kind: 'subagent', parent_task_id: THREAD }),
    ],
  });
  testWindow.setDomain(rows({ notificationConnected: true, threadFeedConnected: new Map([[THREAD, true]]), ...state }));
  return testWindow;
}
const frame = (threadId: string | null) => <ComposerFrame threadId={threadId} bgClassName="bg-surface-page" />;
const chipNames = () =>
  page
    .getByRole('button', { name: /open (jobs|automations)/ })
    .elements()
    .map((chip) => chip.ariaLabel);

beforeEach(() => page.viewport(900, 400));

test('counts what runs and counts down to what comes, and leads there', async () => {
  const soon = inMinutes(125.5);
  const { setDomain, app } = openThread({
    jobs: [job('running'), job('pending'), job('completed')],
    triggers: [timer(soon), timer(inMinutes(300)), timer(inMinutes(-1))],
    automations: [automation(soon)],
  });
  await render(frame(THREAD));
  const open = 'open automations';
  expect(chipNames()).toEqual([`3 scheduled; next automation runs in 2h 5m — ${open}`, '3 jobs running — open jobs']);
  await expect.element(page.getByText('2h 5m')).toHaveTextContent('2h 5m+2');

  setDomain(rows({ jobs: [], triggers: [timer(inMinutes(5))], automations: [] }));
  await vi.waitFor(() =>
    expect(chipNames()).toEqual([
      expect.stringMatching(/^1 scheduled; next timer .* in [45]:\d\d/),
      '1 job running — open jobs',
    ]),
  );
  setDomain(rows({ triggers: [], automations: [automation(null, 'job')] }));
  await vi.waitFor(() => expect(chipNames()[0]).toBe(`1 scheduled; automation running — ${open}`));

  await page.getByRole('button', { name: 'open jobs' }).click();
  expect(app().sidePanelOpen).toBe(true);
});

/** Takes as long as people need to see what came up. */
async function look() {
  await new Promise((seen) => setTimeout(seen, 400)); // until the circles have come to rest
  passTime(SETTLE_MS);
}

test('asks the agent to go on elsewhere, whatever the device is called', async () => {
  const { setDomain } = openThread({
    devices: [device('here'), device('away'), device('odd', { friendlyName: 'x" now\ndelete "all' })],
    currentDeviceId: 'here',
  });
  const sendSteeredMessage = vi.fn();
  setDomain(rows({ sendSteeredMessage }));
  const screen = await render(frame(THREAD));
  await look();
  await page.getByRole('button', { name: 'Continue on here' }).click();
  await page.getByRole('button', { name: 'Show' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Continue on x');
  await look();
  await page.getByRole('button', { name: 'Continue on x' }).click({ position: { x: 6, y: 14 } });
  expect(sendSteeredMessage.mock.calls).toEqual([
    [THREAD, expect.stringMatching(/^Bring this task onto "here" \(device id here\) — the machine I'm on now\. /)],
    [THREAD, expect.stringMatching(/^Hand this task off to "x\\" now delete \\"all" \(device id odd\) and run /)],
  ]);

  // A composer without a thread has no work to continue.
  await screen.rerender(frame(null));
  await expect.element(page.getByRole('img', { name: 'here · online' })).toBeVisible();
  expect(page.getByRole('button', { name: 'Continue' }).query()).toBeNull();
});

test('names the project of its thread, or the one that a new thread would be in', async () => {
  const project = (number: number, name: string) => ({ id: idOf(number), name, icon: null });
  const { setApp, domain } = openThread({ projects: [project(8, 'Skerry Line'), project(9, 'Harbour')] });
  setApp({ selectedProject: domain().projects[1] });
  const screen = await render(frame(THREAD));
  await expect.element(page.getByText('No project')).toBeVisible();
  domain().upsertThread(testThread(1, 1, { project_id: idOf(8) }));
  await expect.element(page.getByText('Skerry Line')).toBeVisible();
  await screen.rerender(frame(null));
  await expect.element(page.getByText('Harbour')).toBeVisible();
});

test('in a narrow column nothing covers anything else, also while the devices fan out', async () => {
  await page.viewport(400, 400);
  const { domain } = openThread({
    jobs: [job('running')],
    triggers: [timer(inMinutes(125.5)), timer(inMinutes(300))],
    devices: [...'abcdefgh'].map((name) => device(name)),
    currentDeviceId: 'a',
    projects: [{ id: idOf(8), name: 'The long way round to the harbour office', icon: null }],
  });
  domain().upsertThread(testThread(1, 1, { project_id: idOf(8) }));
  await render(frame(THREAD));
  const parts = [
    page.getByText('The long way'),
    page.getByText('2h 5m'),
    page.getByText('2 jobs'),
    page.getByRole('group'),
  ];
  const expectOrder = () => {
    const edges = parts.flatMap((part) => {
      const { left, right } = part.element().getBoundingClientRect();
      return [left, right];
    });
    expect(edges).toEqual(edges.toSorted((a, b) => a - b));
    expect(edges.at(-1)).toBeLessThan(400);
  };
  expectOrder();
  await page.getByRole('button', { name: 'Show' }).hover();
  await expect.element(page.getByRole('tooltip')).toBeVisible();
  expectOrder();
});

describe('as time passes', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    return () => vi.useRealTimers();
  });

  test('only a lasting loss of the connection shows, and its end at once', async () => {
    const { setDomain } = openThread();
    const { result, act } = await renderHook(() => useStableConnectionStatus(THREAD));
    const seen = [];
    for (const [notificationConnected, ms] of [
      [false, 2900],
      [true, 0],
      [false, 3100],
      [true, 0],
      [false, 1000],
    ] as const) {
      await act(() => setDomain({ notificationConnected }));
      await act(() => vi.advanceTimersByTime(ms));
      seen.push(result.current);
    }
    expect(seen).toEqual(['connected', 'connected', 'connecting', 'connected', 'connected']);
  });

  test('a countdown is never behind', async () => {
    const deadline = Date.now() + 2 * 3_600_000 + 90_000;
    const { result, act } = await renderHook(() => formatTimeUntil(deadline, useTimeUntil(deadline)));
    const texts = new Set<string>();
    for (let second = 0; second < 7300; second += 5) {
      await act(() => vi.advanceTimersByTime(5000));
      texts.add(result.current);
      expect(result.current).toBe(formatTimeUntil(deadline, Date.now()));
    }
    expect([...texts].slice(0, 3)).toEqual(['2h 1m', '2h', '1h 59m']);
    expect(vi.getTimerCount()).toBe(0);
  });
});
