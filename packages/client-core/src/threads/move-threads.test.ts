import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test, vi } from 'vitest';
import { createTestStore } from '../store/test-store';
import { idOf, openThreads, testThread, timeOf, wireThread } from './test-threads';
import { selectWorkspaceProjectId } from './thread-selectors';

const wireWorkspace = (second: number, project: number | null) => ({
  id: idOf(100),
  status: 'active',
  updated_at: timeOf(second),
  project_id: project && idOf(project),
});
const member = (number: number, second: number, project: number | null, fields: object = {}) =>
  testThread(number, second, { workspace_id: idOf(100), project_id: project && idOf(project), ...fields });

test('all threads of a workspace show its new project at once, until one of them is moved by itself', async () => {
  const { upsertThread, moveWorkspaceToProject, answers, thread, state } = openThreads();
  upsertThread(member(1, 10, null));
  upsertThread(member(2, 10, null, { archived: true }));
  const projects = () => [1, 2].map((number) => thread(number)?.projectId);
  const move = moveWorkspaceToProject(idOf(100), idOf(7));
  upsertThread(member(1, 11, null));
  expect(projects()).toEqual([idOf(7), idOf(7)]);
  expect(selectWorkspaceProjectId(state(), idOf(100))).toBe(idOf(7));
  await vi.waitUntil(() => answers[0]);
  await answers[0]?.(wireWorkspace(12, 7));
  expect(await move).toEqual({ requested: [idOf(2), idOf(1)], applied: [idOf(2), idOf(1)], failed: 0 });
  // From before the move: a push that was overtaken by the answer, and a list that was being fetched.
  upsertThread(member(1, 11, null, { title: 'pushed' }));
  upsertThread(member(2, 10, null, { archived: true, title: 'fetched' }));
  expect(projects()).toEqual([idOf(7), idOf(7)]);
  expect([1, 2].map((number) => thread(number)?.title)).toEqual(['pushed', 'fetched']);
  upsertThread(member(1, 13, 7));
  expect(projects()).toEqual([idOf(7), idOf(7)]);
  // This thread was moved by itself, after the workspace.
  upsertThread(member(2, 13, 8));
  expect(projects()).toEqual([idOf(7), idOf(8)]);
  upsertThread(member(2, 14, 7));
  expect(await moveWorkspaceToProject(idOf(100), idOf(7))).toEqual({ requested: [], applied: [], failed: 0 });
});

test('a workspace that is moved and moved back ends there, and shows nothing of the detour', async () => {
  const { upsertThread, upsertWorkspace, moveWorkspaceToProject, answers, thread, sent } = openThreads();
  upsertWorkspace(workspaces.WorkspaceSchema.parse(wireWorkspace(10, 1)));
  upsertThread(member(1, 10, 1));
  upsertThread(member(2, 10, 1));
  void moveWorkspaceToProject(idOf(100), idOf(2));
  const back = moveWorkspaceToProject(idOf(100), idOf(1));
  const shown = [thread(1)?.projectId];
  upsertThread(member(1, 11, 2));
  shown.push(thread(1)?.projectId);
  await vi.waitUntil(() => answers[0]);
  expect(sent()).toEqual([idOf(2)]);
  await answers[0]?.(wireWorkspace(11, 2));
  expect(sent()).toEqual([idOf(2), idOf(1)]);
  shown.push(thread(1)?.projectId);
  await answers[1]?.(wireWorkspace(12, 1));
  await back;
  upsertThread(member(2, 11, 2));
  shown.push(thread(2)?.projectId);
  expect(shown).toEqual([idOf(1), idOf(1), idOf(1), idOf(1)]);
});

test('a move gives way to what the service says, and to a refusal', async () => {
  const { upsertThread, upsertWorkspace, moveWorkspaceToProject, answers, thread, events } = openThreads();
  upsertThread(member(1, 10, 1));
  void moveWorkspaceToProject(idOf(100), idOf(2));
  // Another client moved the workspace later, but its pushes arrive first.
  upsertWorkspace(workspaces.WorkspaceSchema.parse(wireWorkspace(12, 3)));
  upsertThread(member(1, 12, 3));
  await vi.waitUntil(() => answers[0]);
  await answers[0]?.(wireWorkspace(11, 2));
  expect(thread(1)?.projectId).toBe(idOf(3));

  const refused = moveWorkspaceToProject(idOf(100), null);
  expect(thread(1)?.projectId).toBeNull();
  const error = new Error('refused');
  await vi.waitUntil(() => answers[1]);
  await answers[1]?.(error);
  expect(await refused).toEqual({ requested: [], applied: [], failed: 1 });
  expect(thread(1)?.projectId).toBe(idOf(3));
  expect(events).toEqual([{ name: 'opFailed', op: 'moveWorkspaceToProject', message: 'Failed to move thread', error }]);
});

test('moves those threads of many that the service lets go', async () => {
  const { store, errors } = createTestStore({
    answer({ path }) {
      if (path.endsWith(idOf(2))) throw new Error('refused');
      return { task: wireThread(Number(path.slice(-3)), 20, { project_id: idOf(7) }) };
    },
  });
  const { upsertThread, bulkChangeThreadProject } = store.getState();
  for (const number of [1, 2, 3]) upsertThread(testThread(number, 10));
  const moved = [idOf(1), idOf(3)];
  expect(await bulkChangeThreadProject([1, 2, 3].map(idOf), idOf(7))).toEqual({
    requested: moved,
    applied: moved,
    failed: 1,
  });
  expect(store.getState().threads.map(({ projectId }) => projectId)).toEqual([idOf(7), null, idOf(7)]);
  expect(errors.map(({ label }) => label)).toEqual([`bulkChangeThreadProject[${idOf(2)}]`]);
});
