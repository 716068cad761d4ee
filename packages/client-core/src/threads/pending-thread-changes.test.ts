import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { createWaitingStore } from '../store/test-store';
import { idOf, testThread, timeOf, wireThread } from './test-threads';
import type { ThreadSendPatch } from './thread-overlays';
import { findThreadById, selectWorkspaceProjectId } from './thread-selectors';

function openStore() {
  const { store, calls, ...others } = createWaitingStore();
  return {
    ...others,
    ...store.getState(),
    state: store.getState,
    thread: (number: number) => findThreadById(store.getState(), idOf(number)),
    sent: () => calls.map(({ body }) => Object.values(body as object)[0]),
  };
}

const send = (fields: Partial<ThreadSendPatch> = {}): ThreadSendPatch => ({
  sentAt: timeOf(50),
  busy: true,
  gateAt: timeOf(0),
  pins: {},
  ...fields,
});

const wireWorkspace = (second: number, project: number | null) => ({
  id: idOf(100),
  status: 'active',
  updated_at: timeOf(second),
  project_id: project && idOf(project),
});
const member = (number: number, second: number, project: number | null, fields: object = {}) =>
  testThread(number, second, { workspace_id: idOf(100), project_id: project && idOf(project), ...fields });

test('of several names given in a row, only those are sent that are still wanted', async () => {
  const { renameThread, upsertThread, answers, thread, sent, state } = openStore();
  upsertThread(testThread(1, 10, { title: 'old' }));
  const renames = ['a', 'b', 'c', 'd'].map((title) => renameThread(idOf(1), title));
  void renameThread(idOf(2), 'another');
  expect(thread(1)?.title).toBe('d');
  expect(sent()).toEqual(['a', 'another']);
  // Old news, and news of a name that has not been asked for yet.
  upsertThread(testThread(1, 11, { title: 'old' }));
  upsertThread(testThread(1, 12, { title: 'd' }));
  upsertThread(testThread(1, 13, { title: 'a' }));
  expect(thread(1)?.title).toBe('d');
  await answers[0]?.({ task: wireThread(1, 13, { title: 'a' }) });
  expect(sent()).toEqual(['a', 'another', 'd']);
  upsertThread(testThread(1, 14, { title: 'd' }));
  expect(state().pendingThreadRenames.map(({ key }) => key)).toEqual([idOf(2)]);
  await answers[2]?.({ task: wireThread(1, 14, { title: 'd' }) });
  await Promise.all(renames);
  expect(thread(1)?.title).toBe('d');
});

test("a refused name gives way to the service's, which may be an earlier one of this window", async () => {
  const { renameThread, upsertThread, answers, thread, events } = openStore();
  upsertThread(testThread(1, 10, { title: 'old' }));
  void renameThread(idOf(1), 'accepted');
  const refused = renameThread(idOf(1), 'refused');
  await answers[0]?.({ task: wireThread(1, 11, { title: 'accepted' }) });
  expect(thread(1)?.title).toBe('refused');
  const error = new Error('refused');
  await answers[1]?.(error);
  await refused;
  expect(thread(1)?.title).toBe('accepted');
  expect(events).toEqual([{ name: 'opFailed', op: 'renameThread', message: 'Failed to rename thread', error }]);
});

test('a message makes its thread busy and recent until the service has news of it', () => {
  const { upsertThread, issueThreadSend, ackThreadSend, applyThreadTransition, thread, state } = openStore();
  upsertThread(testThread(1, 10));
  const id = issueThreadSend(idOf(1), send({ pins: { modelId: 'm', modelAuto: false } }));
  const shown = { status: 'running', lastInteractionAt: timeOf(50), modelId: 'm' };
  expect(thread(1)).toMatchObject(shown);
  // Written before the agent began to work, whether the message is accepted by then or not.
  upsertThread(testThread(1, 11));
  ackThreadSend(id);
  ackThreadSend('unknown');
  upsertThread(testThread(1, 12));
  expect(thread(1)).toMatchObject(shown);
  applyThreadTransition(idOf(1), 'completed', null, timeOf(14));
  expect(thread(1)).toMatchObject({ ...shown, status: 'completed' });
  upsertThread(testThread(1, 13));
  expect(thread(1)).toMatchObject({ ...shown, status: 'completed' });
  upsertThread(testThread(1, 14, { completed_at: timeOf(14), model_id: 'm' }));
  expect(state().pendingThreadSends).toEqual([]);
  expect(thread(1)?.lastInteractionAt).toBe(timeOf(14));
});

test('a thread that waits for something else does not look busy because of a message', () => {
  const { upsertThread, issueThreadSend, thread } = openStore();
  upsertThread(testThread(1, 10, { status: 'suspended', completed_at: null }));
  issueThreadSend(idOf(1), send({ gateAt: null }));
  expect(thread(1)?.status).toBe('suspended');
});

test('a new name waits for an answer to the one before, but not for ever', async () => {
  const { renameThread, clock, sent } = openStore();
  void renameThread(idOf(1), 'never answered');
  void renameThread(idOf(1), 'newest');
  await clock.advanceAsync(9000);
  expect(sent()).toEqual(['never answered']);
  await clock.advanceAsync(1000);
  expect(sent()).toEqual(['never answered', 'newest']);
});

test('a message that is not accepted yet stays until a record shows it, its time included', () => {
  const { upsertThread, issueThreadSend, ackThreadSend, settleThreadSend, state } = openStore();
  const pending = () => state().pendingThreadSends.length;
  upsertThread(testThread(1, 10));
  const queued = send({ busy: false, pins: { reasoningEffort: 'high' } });
  issueThreadSend(idOf(1), queued);
  upsertThread(testThread(1, 49, { reasoning_effort: 'high' }));
  expect(pending()).toBe(1);
  upsertThread(testThread(1, 50));
  expect(pending()).toBe(0);
  const accepted = issueThreadSend(idOf(1), { ...queued, sentAt: timeOf(60) });
  ackThreadSend(accepted);
  expect(pending()).toBe(0);
  settleThreadSend(issueThreadSend(idOf(1), send()));
  expect(pending()).toBe(0);
});

test('each choice shows as the newest message made it', () => {
  const { upsertThread, issueThreadSend, thread, state } = openStore();
  upsertThread(testThread(1, 10));
  issueThreadSend(idOf(2), send({ pins: { modelId: 'other thread' } }));
  issueThreadSend(idOf(1), send({ pins: { modelId: 'first', reasoningEffort: 'low' } }));
  issueThreadSend(idOf(1), send({ pins: { reasoningEffort: 'high' } }));
  expect(thread(1)).toMatchObject({ modelId: 'first', reasoningEffort: 'high' });
  expect(state().pendingThreadSends.map(({ patch }) => patch.pins)).toEqual([
    { modelId: 'other thread' },
    { modelId: 'first' },
    { reasoningEffort: 'high' },
  ]);
});

test('all threads of a workspace show its new project until the last of them has followed', async () => {
  const { upsertThread, moveWorkspaceToProject, answers, thread, state } = openStore();
  upsertThread(member(1, 10, null));
  upsertThread(member(2, 10, null, { archived: true }));
  const projects = () => [1, 2].map((number) => thread(number)?.projectId);
  const move = moveWorkspaceToProject(idOf(100), idOf(7));
  upsertThread(member(1, 11, null));
  expect(projects()).toEqual([idOf(7), idOf(7)]);
  expect(selectWorkspaceProjectId(state(), idOf(100))).toBe(idOf(7));
  await answers[0]?.(wireWorkspace(12, 7));
  expect(await move).toEqual({ requested: [idOf(2), idOf(1)], applied: [idOf(2), idOf(1)], failed: 0 });
  upsertThread(member(1, 13, 7));
  expect(projects()).toEqual([idOf(7), idOf(7)]);
  expect(state().pendingWorkspaceMoves).toHaveLength(1);
  // This thread was moved by itself, after the workspace.
  upsertThread(member(2, 13, 8));
  expect(state().pendingWorkspaceMoves).toHaveLength(0);
  expect(projects()).toEqual([idOf(7), idOf(8)]);
  upsertThread(member(2, 14, 7));
  expect(await moveWorkspaceToProject(idOf(100), idOf(7))).toEqual({ requested: [], applied: [], failed: 0 });
});

test('a workspace that is moved and moved back shows nothing of the detour', async () => {
  const { upsertThread, upsertWorkspace, moveWorkspaceToProject, answers, thread } = openStore();
  upsertWorkspace(workspaces.WorkspaceSchema.parse(wireWorkspace(10, 1)));
  upsertThread(member(1, 10, 1));
  void moveWorkspaceToProject(idOf(100), idOf(2));
  void moveWorkspaceToProject(idOf(100), idOf(1));
  const shown = [thread(1)?.projectId];
  upsertThread(member(1, 11, 2));
  shown.push(thread(1)?.projectId);
  await answers[0]?.(wireWorkspace(11, 2));
  shown.push(thread(1)?.projectId);
  expect(shown).toEqual([idOf(1), idOf(1), idOf(1)]);
});

test('a move gives way to what the service says, and to a refusal', async () => {
  const { upsertThread, upsertWorkspace, moveWorkspaceToProject, answers, thread, events } = openStore();
  upsertThread(member(1, 10, 1));
  void moveWorkspaceToProject(idOf(100), idOf(2));
  // Another client moved the workspace later, but its pushes arrive first.
  upsertWorkspace(workspaces.WorkspaceSchema.parse(wireWorkspace(12, 3)));
  upsertThread(member(1, 12, 3));
  await answers[0]?.(wireWorkspace(11, 2));
  expect(thread(1)?.projectId).toBe(idOf(3));

  const refused = moveWorkspaceToProject(idOf(100), null);
  expect(thread(1)?.projectId).toBeNull();
  const error = new Error('refused');
  await answers[1]?.(error);
  expect(await refused).toEqual({ requested: [], applied: [], failed: 1 });
  expect(thread(1)?.projectId).toBe(idOf(3));
  expect(events).toEqual([{ name: 'opFailed', op: 'moveWorkspaceToProject', message: 'Failed to move thread', error }]);
});
