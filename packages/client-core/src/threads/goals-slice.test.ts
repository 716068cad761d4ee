import type { GoalChangedPayload } from '@vorn/gateway-api/thread-events';
import { expect, test, vi } from 'vitest';
import { TestGateway } from '../feed/test-gateway';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf } from './test-threads';

const changed = (more: Partial<GoalChangedPayload> = {}): GoalChangedPayload => ({
  goal_id: 'goal',
  state: 'executing',
  objective: 'Ship it',
  success_conditions: null,
  max_usd: null,
  last_eval_verdict: null,
  last_eval_rationale: null,
  result_summary: null,
  ...more,
});

test('of the pages of a log, the newest change holds; a dismissed goal stays away, another one comes', () => {
  const { applyGoalChanged, dismissGoal, goalForThread } = createTestStore().store.getState();
  applyGoalChanged('thread', changed({ state: 'completed' }), 9);
  applyGoalChanged('thread', changed(), 3);
  expect(goalForThread('thread')?.state).toBe('completed');
  dismissGoal('thread');
  applyGoalChanged('thread', changed(), 10);
  expect(goalForThread('thread')).toBeNull();
  applyGoalChanged('thread', changed({ goal_id: 'next' }), 11);
  expect(goalForThread('thread')?.id).toBe('next');
});

test('refused edits go back to what the gateway last said', async () => {
  const { store, events, answers } = createWaitingStore();
  const { applyGoalChanged, cancelGoal, goalForThread, patchGoal } = store.getState();
  applyGoalChanged('thread', changed(), 1);
  void patchGoal('thread', 'objective', 'Ship it today', ['Ship it']);
  await vi.waitUntil(() => answers[0]);
  void cancelGoal('thread');
  expect(goalForThread('thread')).toMatchObject({ objective: 'Ship it today', state: 'cancelled' });
  for (const answer of answers) await answer(new Error('refused'));
  expect(goalForThread('thread')).toMatchObject({ objective: 'Ship it', state: 'executing' });
  expect(events).toMatchObject([
    { name: 'opFailed', op: 'patchGoal', message: 'Could not update the goal.' },
    { name: 'opFailed', op: 'cancelGoal', message: 'Could not cancel the goal.' },
  ]);

  void cancelGoal('thread');
  applyGoalChanged('thread', changed({ state: 'completed' }), 2);
  await answers[2]?.(new Error('refused'));
  expect(goalForThread('thread')?.state).toBe('completed');
});

const answer = (more: Partial<GoalChangedPayload> = {}) => {
  const { goal_id: id, ...goal } = changed(more);
  return { id, task_id: 'thread', ...goal };
};

test('what the log tells of one edit does not undo the next, and no late answer undoes what it tells', async () => {
  const { store, answers } = createWaitingStore();
  const { applyGoalChanged, cancelGoal, goalForThread, patchGoal } = store.getState();
  applyGoalChanged('thread', changed(), 1);
  void patchGoal('thread', 'objective', 'Ship it today', ['Ship it']);
  await vi.waitUntil(() => answers[0]);
  void cancelGoal('thread');
  applyGoalChanged('thread', changed({ objective: 'Ship it today' }), 2);
  expect(goalForThread('thread')?.state).toBe('cancelled');
  applyGoalChanged('thread', changed({ objective: 'Ship it today', state: 'cancelled' }), 3);
  await answers[1]?.(answer({ state: 'cancelled' }));
  await answers[0]?.(answer());
  expect(goalForThread('thread')).toMatchObject({ objective: 'Ship it today', state: 'cancelled' });
});

test('a new goal that is dismissed before its request is answered stays away', async () => {
  const { store, answers } = createWaitingStore();
  const { applyGoalChanged, createGoal, dismissGoal, goalForThread } = store.getState();
  const isCreated = createGoal('thread', 'Ship it');
  applyGoalChanged('thread', changed(), 1);
  dismissGoal('thread');
  await answers[0]?.(answer());
  expect(await isCreated).toBe(true);
  expect(goalForThread('thread')).toBeNull();
});

test.each([true, false])(
  'a text is merged with what others have written, of which this window has not heard; its thread is open: %s',
  async (isOpen) => {
    const threadId = idOf(2);
    const gateway = new TestGateway();
    const { state, calls } = gateway.connectClient();
    const tell = (...success_conditions: string[]) =>
      gateway.add(threadId, 'goal.changed', changed({ goal_id: idOf(1), success_conditions }));
    await state().openThread(threadId);
    await gateway.clock.advanceAsync(0);
    tell('Fast');
    if (!isOpen) state().closeThread(threadId);
    gateway.framesToLose = 1;
    tell('Fast', 'Cheap');
    void state().patchGoal(threadId, 'successConditions', 'Fast\nSafe', ['Fast']);
    await gateway.clock.advanceAsync(0);
    const sent = calls.find(({ method }) => method === 'PATCH');
    expect(sent?.body).toEqual({ success_conditions: ['Fast', 'Cheap', 'Safe'] });
  },
);
