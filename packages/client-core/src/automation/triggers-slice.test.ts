import { triggers, type VTrigger } from '@vorn/gateway-api/triggers';
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { upcomingTimersForThread, upcomingTimersForWorkspace } from './triggers-slice';

const THREAD = '00000000-0000-4000-8000-000000000000';

function wireTrigger(number: number, time: number, status = 'armed') {
  return {
    id: THREAD.slice(0, -2) + String(number).padStart(2, '0'),
    task_id: THREAD,
    kind: 'timer',
    status,
    details: null,
    updated_at: `2025-01-01T00:00:${String(time).padStart(2, '0')}.000Z`,
  };
}

const trigger = (...args: Parameters<typeof wireTrigger>) => triggers.VTriggerSchema.parse(wireTrigger(...args));
const brief = (rows: readonly VTrigger[]) => rows.map(({ id, status }) => `${Number(id.slice(-2))} ${status}`);

test('a trigger that has ended leaves the armed ones for good, and is remembered for a while', () => {
  const { store } = createTestStore();
  const { upsertTrigger, resetTriggersRuntime } = store.getState();
  upsertTrigger(trigger(1, 10));
  upsertTrigger(trigger(2, 10));
  upsertTrigger(trigger(1, 20, 'fired'));
  upsertTrigger(trigger(1, 15, 'cancelled'));
  upsertTrigger(trigger(1, 15));
  expect(brief(store.getState().triggers)).toEqual(['2 armed']);
  expect(brief(store.getState().terminalTriggers)).toEqual(['1 fired']);

  const { terminalTriggers } = store.getState();
  upsertTrigger(trigger(2, 16));
  expect(store.getState().terminalTriggers).toBe(terminalTriggers);

  for (let number = 3; number <= 34; number += 1) upsertTrigger(trigger(number, 20, 'delivered'));
  upsertTrigger(trigger(4, 30, 'cancelled'));
  const remembered = brief(store.getState().terminalTriggers);
  expect(remembered).toHaveLength(32);
  expect([remembered[0], remembered.at(-1)]).toEqual(['3 delivered', '4 cancelled']);

  resetTriggersRuntime();
  expect(store.getState()).toMatchObject({ triggers: [], terminalTriggers: [] });
});

test("reads a thread's triggers, cancels one, and says when it could not", async () => {
  const { store, calls, events, errors } = createTestStore({
    answer({ method, path }) {
      if (path.endsWith('/refused/cancel')) throw new Error('refused');
      if (method === 'POST') return { trigger: wireTrigger(1, 20, 'cancelled') };
      if (path.includes('task_id=lost')) throw new Error('lost');
      return { triggers: [wireTrigger(1, 10), wireTrigger(2, 10), wireTrigger(3, 10, 'delivered')] };
    },
  });
  const { fetchTriggersForThread, cancelTrigger } = store.getState();
  await fetchTriggersForThread(THREAD);
  await fetchTriggersForThread('lost');
  await cancelTrigger('some');
  await cancelTrigger('refused');
  expect(calls.map(({ method, path }) => `${method} ${path}`)).toEqual([
    `GET /api/triggers?task_id=${THREAD}`,
    'GET /api/triggers?task_id=lost',
    'POST /api/triggers/some/cancel',
    'POST /api/triggers/refused/cancel',
  ]);
  expect(brief(store.getState().triggers)).toEqual(['2 armed']);
  expect(brief(store.getState().terminalTriggers)).toEqual(['3 delivered', '1 cancelled']);
  expect(errors.map(({ label }) => label)).toEqual(['fetchTriggersForThread lost']);
  expect(events).toMatchObject([{ name: 'opFailed', op: 'cancelTrigger', message: 'Failed to cancel timer' }]);
});

test('the timers that are still to go off, the soonest first', () => {
  const another = THREAD.replaceAll('0', '1');
  const row = (title: string, deadline: string | null, more: Partial<VTrigger> = {}): VTrigger => ({
    ...trigger(1, 10),
    title,
    deadline,
    ...more,
  });
  const rows = [
    row('late', '2025-01-03T00:00:00Z'),
    row('past', '2025-01-01T00:00:00Z'),
    row('untimed', null),
    row('device', '2025-01-03T00:00:00Z', { kind: 'device_online' }),
    row('next', '2025-01-02T10:00:00+09:00'),
    row('member', '2025-01-02T02:00:00Z', { threadId: another }),
  ];
  const now = Date.parse('2025-01-01T00:00:00Z');
  const titles = (timers: VTrigger[]) => timers.map(({ title }) => title);
  expect(titles(upcomingTimersForThread(rows, THREAD, now))).toEqual(['next', 'late']);
  expect(titles(upcomingTimersForWorkspace(rows, new Set([THREAD, another]), now))).toEqual(['next', 'member', 'late']);
});
