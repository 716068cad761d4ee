/*
 * Checks the thread selectors and the grouping into workspaces against one small set of threads.
 * Besides the contents and order of the lists, the tests compare object identity, because the
 * selectors promise the same object while nothing has changed. A pending send is issued and
 * settled to show that rows differ from the stored threads just for that time.
 */
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { idOf, testThread, timeOf } from './test-threads';
import {
  EMPTY_REASONING_BY_MODEL,
  findThreadById,
  selectArchivedThreads,
  selectChildThreads,
  selectLiveThreads,
  selectLiveThreadsByRecency,
  selectThreadModelId,
  selectThreadReasoningByModel,
  selectThreadRows,
  selectThreadTitle,
  selectWorkspaceMemberIds,
  selectWorkspaceMemberThreads,
  workspaceKeyForThread,
} from './thread-selectors';
import { groupThreadsIntoWorkspaces } from './workspace-groups';

/**
 * Test ids end in the thread's number, so the last three characters are enough to name it.
 */
const numbers = (threads: Iterable<{ id: string }>) => Array.from(threads, ({ id }) => Number(id.slice(-3)));

/** A store with the threads 1 to 6. Threads 2 to 5 are a workspace that began with 3, and 4 and 5 are subagents of 3. */
function openStore() {
  const { store } = createTestStore();
  const workspace_id = idOf(3);
  const subagent = { workspace_id, kind: 'subagent', parent_task_id: idOf(3) };
  store.setState({
    threads: [
      testThread(1, 10, { title: '' }),
      testThread(2, 30, { workspace_id, title: 'two' }),
      testThread(3, 20, { workspace_id, title: 'three' }),
      testThread(4, 40, subagent),
      testThread(5, 40, { ...subagent, archived: true }),
      testThread(6, 15, { archived: true, model_id: 'm' }),
    ],
  });
  // The spread copies the actions and the state as it is now. `state` reads the current one, which
  // a test needs after a change.
  return { ...store.getState(), state: store.getState };
}

test('each list has its threads, in its order', () => {
  const { state } = openStore();
  // 4 and 5 are missing as subagents, 6 as archived. The order is that of the store.
  expect(numbers(selectLiveThreads(state()))).toEqual([1, 2, 3]);
  expect(numbers(selectLiveThreadsByRecency(state()))).toEqual([2, 3, 1]);
  expect(numbers(selectArchivedThreads(state()))).toEqual([6]);
  expect(numbers(selectChildThreads(state(), idOf(3)))).toEqual([4, 5]);
  // Asked through 2, whose workspace is 3. Subagent 4 belongs to the members and leads with time
  // 40, before 30 and 20, while 5 is left out as archived.
  expect(numbers(selectWorkspaceMemberThreads(state(), idOf(2)))).toEqual([4, 2, 3]);
  expect(selectWorkspaceMemberIds(state(), idOf(1))).toEqual(new Set([idOf(1)]));
  expect(workspaceKeyForThread(state(), idOf(99))).toBe(idOf(99));
});

test('what a thread lacks has a stand-in', () => {
  const { state, upsertThread } = openStore();
  expect([1, 2, 99].map((number) => selectThreadTitle(state(), idOf(number)))).toEqual(['Untitled', 'two', 'Untitled']);
  expect([6, 1, 99].map((number) => selectThreadModelId(state(), idOf(number)))).toEqual(['m', null, null]);
  // Time 20 is later than the stored 15, so the record is accepted. It still names the model `m`,
  // but `modelAuto` makes the selector return null.
  upsertThread(testThread(6, 20, { model_id: 'm', model_auto: true }));
  expect(selectThreadModelId(state(), idOf(6))).toBeNull();
  expect(selectThreadReasoningByModel(state(), idOf(6))).toBe(EMPTY_REASONING_BY_MODEL);
  expect(selectThreadReasoningByModel(state(), null)).toBe(EMPTY_REASONING_BY_MODEL);
});

test('while nothing is pending, screens read the very rows that are stored', () => {
  const { state, issueThreadSend, settleThreadSend } = openStore();
  const { threads } = state();
  expect(selectThreadRows(state())).toBe(threads);
  const id = issueThreadSend(idOf(1), { sentAt: timeOf(50), busy: true, gateAt: timeOf(0), pins: {} });
  const rows = selectThreadRows(state());
  expect(rows.map((row, index) => row === threads[index])).toEqual([false, true, true, true, true, true]);
  // `findThreadById` composes its row separately from the list. This holds only if the overlay
  // hands out the row that it has already made.
  expect(findThreadById(state(), idOf(1))).toBe(rows[0]);
  expect(selectThreadRows(state())).toBe(rows);
  expect(selectLiveThreadsByRecency(state())).toBe(selectLiveThreadsByRecency(state()));
  // The send moves thread 1 from time 10 to 50, ahead of thread 2 with 30.
  expect(numbers(selectLiveThreadsByRecency(state()))).toEqual([1, 2, 3]);
  settleThreadSend(id);
  expect(selectThreadRows(state())).toBe(threads);
});

test('threads of one workspace are one entry, named after it or after the thread that it began with', () => {
  const rows = selectLiveThreadsByRecency(openStore().state());
  const describe = (title: string | null) => {
    const record = { id: idOf(3), status: 'active', title, pinned_at: timeOf(1), updated_at: timeOf(1) };
    const byId = new Map([[idOf(3), workspaces.WorkspaceSchema.parse(record)]]);
    return groupThreadsIntoWorkspaces(rows, byId).map((group) => [
      group.title,
      group.isMaterialized,
      numbers([group.primary]),
      group.lastInteractionAt,
      group.pinnedAt,
    ]);
  };
  const single = ['', false, [1], timeOf(10), null];
  // Thread 2 is the primary one because it is the latest, yet the title comes from thread 3, whose
  // id is the workspace's.
  expect(describe(null)).toEqual([['three', true, [2], timeOf(30), timeOf(1)], single]);
  expect(describe('Release')).toEqual([['Release', true, [2], timeOf(30), timeOf(1)], single]);
  // With neither the workspace record nor thread 3 at hand, the title of thread 2 has to do.
  expect(groupThreadsIntoWorkspaces(rows.slice(0, 1), new Map())[0]?.title).toBe('two');
});
