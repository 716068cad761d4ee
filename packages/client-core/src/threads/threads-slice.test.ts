/*
 * Drives the store's thread actions with records and status changes that arrive late, twice or out
 * of order, and checks what is kept. In `testThread` the second argument sets the time of the
 * record, and `timeOf` makes times on the same scale for status changes. Results are read through
 * `findThreadById` or straight from the state, and announcements through the list of events that
 * the test store collects.
 */
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { idOf, testThread, timeOf } from './test-threads';
import { findThreadById } from './thread-selectors';

function openStore() {
  const { store, events, ...others } = createTestStore();
  return {
    ...others,
    ...store.getState(),
    state: store.getState,
    // Reads the state at the time of the call, unlike the actions above, which are copied once.
    thread: (number: number) => findThreadById(store.getState(), idOf(number)),
    // Empties the list as it reads it, so each call returns just the events since the one before.
    heard: () => events.splice(0).map(({ name }) => name),
  };
}

test('a record that was written earlier changes nothing when it arrives later', () => {
  const { upsertThread, thread } = openStore();
  upsertThread(testThread(1, 20, { title: 'new' }));
  upsertThread(testThread(1, 10, { title: 'old' }));
  expect(thread(1)?.title).toBe('new');
  // The same time as the stored record is not older, so this one is taken.
  upsertThread(testThread(1, 20, { title: 'newest of that second' }));
  expect(thread(1)?.title).toBe('newest of that second');
});

test('a thread keeps the status that it has had since its record was written', () => {
  const { upsertThread, applyThreadTransition, thread } = openStore();
  upsertThread(testThread(1, 10, { status: 'running' }));
  applyThreadTransition(idOf(1), 'suspended', 'awaiting_approval', timeOf(20));
  // Written at 15: later than the stored record of 10, so its title counts, but earlier than the
  // status change at 20, so its status does not.
  upsertThread(testThread(1, 15, { status: 'running', title: 'Named meanwhile', archived: true }));
  expect(thread(1)).toMatchObject({
    status: 'suspended',
    suspendedReason: 'awaiting_approval',
    title: 'Named meanwhile',
    archived: true,
  });
  // A record as old as the status change wins over it, because the stored status is kept only if
  // it is strictly later.
  upsertThread(testThread(1, 20, { status: 'completed' }));
  expect(thread(1)).toMatchObject({ status: 'completed', suspendedReason: null });
});

test('a record that does not tell the reasoning leaves it as it is', () => {
  const { upsertThread, thread } = openStore();
  const pins = { fast: { enable_thinking: true } };
  upsertThread(testThread(1, 10, { enable_thinking: true, reasoning_effort: 'high', reasoning_by_model: pins }));
  // Lacks all three reasoning fields, which means unknown and not cleared.
  upsertThread(testThread(1, 20));
  expect(thread(1)).toMatchObject({ enableThinking: true, reasoningEffort: 'high' });
  expect(thread(1)?.reasoningByModel).toHaveProperty('fast');
  // False, null and an empty object are values of their own and replace what is stored. This is
  // why the effort is tested against undefined: null would otherwise count as a gap.
  upsertThread(testThread(1, 30, { enable_thinking: false, reasoning_effort: null, reasoning_by_model: {} }));
  expect(thread(1)).toMatchObject({ enableThinking: false, reasoningEffort: null, reasoningByModel: {} });
});

test('the record of a new thread replaces what this machine made up, whatever its clock says', () => {
  const { upsertThread, applyThreadTransition, discardThread, state, thread } = openStore();
  upsertThread(testThread(1, 1));
  // `lastTransitionAt: null` is what marks the thread as a draft.
  const optimistic = { ...testThread(2, 9000, { title: 'Made up', created_at: timeOf(9000) }), lastTransitionAt: null };
  upsertThread(optimistic);
  expect(state().threads.map(({ id }) => id)).toEqual([idOf(2), idOf(1)]);
  applyThreadTransition(idOf(2), 'running', null, timeOf(10));
  expect(thread(2)?.status).toBe('running');
  // Time 9 is far behind the draft's 9000, but a draft's time is not compared, so the title is
  // replaced. The status change at 10 is later than 9, so `running` stays.
  upsertThread(testThread(2, 9, { title: 'Real' }));
  expect(thread(2)).toMatchObject({ title: 'Real', status: 'running' });

  upsertThread({ ...optimistic, id: idOf(3) });
  discardThread(idOf(3));
  expect(thread(3)).toBeUndefined();
});

test('a thread that has not changed stays the same object in the same list', () => {
  const { upsertThread, state } = openStore();
  // Builds new nested objects on each call, so the list can stay the same only if records are
  // compared by their data.
  const record = () => testThread(1, 10, { participants: [{ device_id: idOf(9), roles: ['tools'] }] });
  upsertThread(record());
  const { threads } = state();
  upsertThread(record());
  expect(state().threads).toBe(threads);
});

test('only a later change of status counts, from whatever source it comes', () => {
  const { upsertThread, applyThreadTransition, thread, heard } = openStore();
  upsertThread(testThread(1, 10, { status: 'running' }));
  const change = (...change: [Parameters<typeof applyThreadTransition>[1], string]) => {
    applyThreadTransition(idOf(1), change[0], 'awaiting_approval', change[1]);
    return [thread(1)?.status, thread(1)?.suspendedReason, ...heard()];
  };
  // Time 10 is no later than what the thread has. `soon` on the next line is no time at all and is
  // refused too, although it sorts after digits as text.
  expect(change('failed', timeOf(10))).toEqual(['running', null]);
  expect(change('failed', 'soon')).toEqual(['running', null]);
  expect(change('suspended', timeOf(11))).toEqual(['suspended', 'awaiting_approval', 'threadTransitioned']);
  // The helper passes `awaiting_approval` each time, but a reason is stored only with `suspended`.
  expect(change('completed', timeOf(12))).toEqual(['completed', null, 'threadTransitioned']);
  // A status change leaves the record's own time as it was, so records written in between are
  // still accepted.
  expect(thread(1)?.updatedAt).toBe(timeOf(10));
});

test('a thread that has ended waits for nothing, and gives back what it has not read, loaded or not', () => {
  const { store } = createTestStore();
  const done: string[] = [];
  // The action looks these two up in the state when it needs them, so the replacements are what it
  // calls.
  store.setState({
    dropThreadPrompt: () => done.push('prompt'),
    reclaimUnpromotedToTray: () => done.push('messages'),
  });
  const { applyThreadTransition } = store.getState();
  for (const status of ['running', 'suspended', 'completed', 'failed', 'cancelled'] as const) {
    done.push(status);
    // The thread is never stored, so there is no earlier change to compare with, and the same time
    // passes five times.
    applyThreadTransition(idOf(1), status, null, timeOf(1));
  }
  expect(done.join(' ')).toBe('running suspended completed prompt failed prompt messages cancelled prompt messages');
});

test('a deleted thread is gone, and an answer that was long on its way does not bring it back', () => {
  const { upsertThread, state, heard } = openStore();
  upsertThread(testThread(1, 10));
  upsertThread(testThread(1, 11, { archived: true }));
  expect(state().archivedTotalCount).toBe(1);
  // Discards the events so far, so that the last check sees those of the deletions alone.
  heard();
  upsertThread(testThread(1, 11, { delete_after: timeOf(99) }));
  // Has the same time as the stored record had, so its age would not stop it. The remembered id
  // does.
  upsertThread(testThread(1, 11));
  expect(state()).toMatchObject({ threads: [], archivedTotalCount: 0 });
  // Thread 2 was never stored, and its deletion is announced all the same.
  upsertThread(testThread(2, 10, { delete_after: timeOf(99) }));
  expect(heard()).toEqual(['threadDeleted', 'threadDeleted']);
});

test('says when a thread cannot be cancelled', async () => {
  const error = new Error('offline');
  const { store, events } = createTestStore({ answer: () => Promise.reject(error) });
  // The request is rejected, but the action's promise is not: the error reaches the caller as an
  // event.
  await store.getState().cancelThread(idOf(1));
  expect(events).toEqual([{ name: 'opFailed', op: 'cancelThread', message: 'Failed to cancel thread', error }]);
});
