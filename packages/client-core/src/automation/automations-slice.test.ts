import { automations, type VAutomation } from '@vorn/gateway-api/automations';
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { automationsForWorkspace, upcomingAutomationsForThread } from './automations-slice';

const THREAD = '00000000-0000-4000-8000-000000000000';

function wireAutomation(number: number, { thread = THREAD, next = null as string | null, running = false } = {}) {
  return {
    id: THREAD.slice(0, -1) + number,
    task_id: thread,
    handle: '',
    command: '',
    device: '',
    title: String(number),
    wake_on_exit: 'always',
    running_job_handle: running ? 'job' : null,
    next_run_at: next,
    consecutive_failures: 0,
    runs_since_wake: 0,
    ok_since_wake: 0,
    runs_total: 0,
    updated_at: '2025-01-01T00:00:00.000Z',
  };
}

const automation = (...args: Parameters<typeof wireAutomation>) =>
  automations.VAutomationSchema.parse(wireAutomation(...args));
const titles = (rows: readonly VAutomation[]) => rows.map(({ title }) => title).join(' ');

test("a thread's list takes away what it lacks, but nothing that came while it was on its way", async () => {
  let answer = (_: unknown) => {};
  const { store } = createTestStore({ answer: () => new Promise((resolve) => (answer = resolve)) });
  const { upsertAutomation, fetchAutomationsForThread } = store.getState();
  upsertAutomation(automation(1));
  upsertAutomation(automation(2));
  upsertAutomation(automation(3, { thread: THREAD.replaceAll('0', '1') }));
  const fetched = fetchAutomationsForThread(THREAD);
  upsertAutomation(automation(4));
  answer({ automations: [wireAutomation(2)] });
  await fetched;
  upsertAutomation(automation(1));
  expect(titles(store.getState().automations)).toBe('2 3 4');
});

test('a stopped automation never comes back; one that could not be stopped stays', async () => {
  const { store, events } = createTestStore({
    answer({ path }) {
      if (path.includes(automation(2).id)) throw new Error('refused');
      return { automation: wireAutomation(1) };
    },
  });
  const { upsertAutomation, cancelAutomation } = store.getState();
  upsertAutomation(automation(1));
  upsertAutomation(automation(2));
  await cancelAutomation(automation(1).id);
  await cancelAutomation(automation(2).id);
  upsertAutomation(automation(1));
  expect(titles(store.getState().automations)).toBe('2');
  expect(events).toMatchObject([{ name: 'opFailed', op: 'cancelAutomation', message: 'Failed to stop automation' }]);
});

test('what runs now comes first, then what runs next', () => {
  const rows = [
    automation(1),
    automation(2, { next: '2025-01-01T12:00:00Z' }),
    automation(3, { next: '2025-01-01T11:00:00Z' }),
    automation(4, { next: '2025-01-01T13:00:00Z', running: true }),
    automation(5),
    automation(6, { thread: THREAD.replaceAll('0', '1'), next: '2025-01-01T14:00:00Z' }),
  ];
  expect(titles(automationsForWorkspace(rows, new Set([THREAD])))).toBe('4 3 2 1 5');
  expect(titles(upcomingAutomationsForThread(rows, THREAD, Date.parse('2025-01-01T11:00:00Z')))).toBe('2 4');
});
