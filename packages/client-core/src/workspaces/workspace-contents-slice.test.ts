/*
 * Checks how the store fetches the links and blobs of a workspace when answers arrive late, out of
 * order or as errors. Requests stay open until a test calls the matching entry of answers, which
 * are numbered in the order of the requests.
 */
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { createWaitingStore } from '../store/test-store';
import { selectWorkspaceBlobs, selectWorkspaceLinks } from './workspace-contents-slice';

const ID = '00000000-0000-4000-8000-000000000000';

/**
 * Workspaces made here differ only in updated_at, which is what marks one as changed.
 */
const workspace = (time: string) => workspaces.WorkspaceSchema.parse({ id: ID, status: 'active', updated_at: time });
const link = (key: string) => ({ kind: 'issue', key, role: 'seen', linked_at: '2025', ref: { kind: 'issue', key } });
const blob = (name: string) => ({ blob_id: ID, name, mime_type: '', byte_size: 0, url: '', created_at: '2025' });

test('the newest request for the contents of a workspace counts, whatever comes first', async () => {
  const { store, answers, errors } = createWaitingStore();
  const { fetchWorkspaceLinks, fetchWorkspaceBlobs } = store.getState();
  const keys = () => selectWorkspaceLinks(store.getState(), ID).map(({ key }) => key);
  const names = () => selectWorkspaceBlobs(store.getState(), ID).map(({ name }) => name);
  // Answers 0 and 1 belong to the links, 2 and 3 to the blobs. Each pair is then answered in
  // reverse.
  for (const fetch of [fetchWorkspaceLinks, fetchWorkspaceLinks, fetchWorkspaceBlobs, fetchWorkspaceBlobs])
    void fetch(ID);
  await answers[1]?.([link('new')]);
  await answers[0]?.([link('old')]);
  await answers[3]?.([blob('new')]);
  await answers[2]?.([blob('old')]);
  expect([keys(), names()]).toEqual([['new'], ['new']]);

  void fetchWorkspaceLinks(ID);
  void fetchWorkspaceBlobs(ID);
  // A failed request is reported under its own label and leaves the earlier contents in place.
  await answers[4]?.(new Error('lost'));
  await answers[5]?.(new Error('lost'));
  expect([keys(), names()]).toEqual([['new'], ['new']]);
  expect(errors.map(({ label }) => label)).toEqual(['fetchWorkspaceLinks', 'fetchWorkspaceBlobs']);
});

test('links are fetched again when the workspace has changed or the last attempt failed', async () => {
  const { store, answers } = createWaitingStore();
  const { upsertWorkspace, ensureWorkspaceLinks } = store.getState();
  const ensure = () => {
    ensureWorkspaceLinks(ID);
    return answers.length;
  };
  // Nothing is requested for a workspace that the store does not hold.
  expect(ensure()).toBe(0);
  upsertWorkspace(workspace('2025-01-01'));
  // The count is that of all requests so far: the second call adds none while the first is
  // pending.
  expect([ensure(), ensure()]).toEqual([1, 1]);
  expect(store.getState().workspaceLinks.has(ID)).toBe(false);
  await answers[0]?.(new Error('lost'));
  // A failure leaves an entry too, so having one does not prove that the links were loaded.
  expect(store.getState().workspaceLinks.has(ID)).toBe(true);
  expect([ensure(), ensure()]).toEqual([2, 2]);
  // The second request is still unanswered, yet the change calls for a third.
  upsertWorkspace(workspace('2025-01-02'));
  expect([ensure(), ensure()]).toEqual([3, 3]);
});
