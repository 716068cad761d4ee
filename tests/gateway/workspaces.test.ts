/*
 * Checks that a workspace and its threads change together, whichever of the two is changed. The
 * first test archives, restores and deletes a workspace while a second sign-in of the same user
 * listens on a socket for what other clients are told. The others use a sample workspace for pins,
 * projects, links and files. A workspace has the id of the thread it began with, which is why
 * thread ids are passed to workspace functions.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { projects } from '@vorn/gateway-api/projects';
import { threads } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { findSample, signIn } from './sign-in';

test('the threads of a workspace are archived, brought back and deleted together', async () => {
  const url = await openGateway();
  const { http, client } = await signIn(url);
  const elsewhere = (await signIn(url)).client.connect('/ws/notifications');
  // The socket has to be connected before anything changes, as the frames compared below are
  // counted from the start.
  await elsewhere.until(({ type }) => type === 'connected');
  const first = await client.startThread('Hello');
  const second = crypto.randomUUID();
  await threads.create(http, { id: second, projectId: null, workspaceId: first, prompt: 'And this' });
  const live = async () => (await threads.listAll(http)).items.map(({ id }) => id);
  const archived = async () => {
    // One row after skipping one: of the two archived threads this is the older, while the total
    // still counts both.
    const { parsed, totalCount } = await threads.listArchived(http, 1, 1);
    return { page: parsed.items.map(({ id }) => id), totalCount };
  };

  // Second is a thread within the workspace of first, not a workspace. One unknown id refuses the
  // whole batch, so first stays live too.
  await expect(workspaces.batchArchive(http, [first, second])).rejects.toMatchObject({ code: 'WORKSPACE_NOT_FOUND' });
  expect(await live()).toEqual([second, first]);
  await workspaces.batchArchive(http, [first]);
  expect(await live()).toEqual([]);
  expect(await archived()).toEqual({ page: [first], totalCount: 2 });
  expect(await workspaces.list(http, { status: 'active' })).toEqual([]);
  const toldArchived = () => elsewhere.frames.filter(({ task }) => task?.archived).map(({ task }) => task.id);
  // Frames pile up for the whole test, so this list is compared before the workspace is archived
  // again below.
  await expect.poll(toldArchived).toEqual([first, second]);
  await workspaces.batchRestore(http, [first]);
  expect(await live()).toEqual([second, first]);
  expect(await workspaces.archive(http, first)).toMatchObject({ status: 'archived' });
  expect(await workspaces.restore(http, first)).toMatchObject({ status: 'active' });
  await workspaces.archive(http, first);
  const third = crypto.randomUUID();
  await threads.create(http, { id: third, projectId: null, workspaceId: first, prompt: 'One more thing' });
  // A new thread in an archived workspace brings the workspace back along with the threads that
  // were archived in it.
  expect(await live()).toEqual([third, second, first]);

  await workspaces.batchDelete(http, [first]);
  expect(await live()).toEqual([]);
  await expect(threads.get(http, second)).rejects.toMatchObject({ code: 'THREAD_NOT_FOUND' });
  const deleted = () => elsewhere.frames.filter(({ task }) => task?.delete_after).map(({ task }) => task.id);
  // Other clients hear of the deletion through a task that carries delete_after, while the gateway
  // already answers as if the thread did not exist.
  await expect.poll(deleted).toEqual([first, second, third]);
  await elsewhere.until(({ workspace }) => workspace?.delete_after && workspace.id === first);
});

test('a workspace is pinned, moves with its threads, and follows them', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  const { id } = await findSample(http, 'Why is the map slow on phones?');
  const garden = await projects.create(http, { name: 'Garden', devices: [] });
  const house = await projects.create(http, { name: 'House', devices: [] });
  const { thread_ids: members } = await workspaces.get(http, id);
  expect(members).toHaveLength(2);
  const projectsOf = async () => {
    const rows = (await threads.listAll(http)).items.filter(({ workspaceId }) => workspaceId === id);
    // The workspace's own project comes first and those of its two threads follow, hence three
    // entries in the expectations below.
    return [(await workspaces.get(http, id)).workspace, ...rows].map(({ projectId }) => projectId);
  };

  expect(await workspaces.list(http, { pinned: true })).toMatchObject([{ id }]);
  expect(await workspaces.setPinned(http, id, false)).toMatchObject({ pinnedAt: null });
  expect(await workspaces.setPinned(http, id, true)).toMatchObject({ pinnedAt: expect.stringMatching(/Z$/) });

  await workspaces.setProject(http, id, garden.id);
  expect(await projectsOf()).toEqual([garden.id, garden.id, garden.id]);
  expect(await workspaces.listAll(http, { projectId: garden.id })).toMatchObject({ items: [{ id }], dropped: 0 });
  for (const member of members) await threads.patch(http, member, { projectId: house.id });
  // Nobody moved the workspace itself this time; it followed once both of its threads were in the
  // other project.
  expect(await projectsOf()).toEqual([house.id, house.id, house.id]);
  // The id of the workspace stands in for a project that does not exist.
  await expect(workspaces.setProject(http, id, id)).rejects.toMatchObject({ code: 'PROJECT_NOT_FOUND' });
});

test('a workspace knows what its threads are about, and what came with their messages', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  const { id } = await findSample(http, 'Why is the map slow on phones?');
  // The order and the number of links count here, but of the second only its kind is compared.
  expect(await workspaces.links(http, id)).toMatchObject([
    { kind: 'github_pr', key: 'example/trail-map#42', ref: { data: { state: 'open' }, sightingCount: 1 } },
    { kind: 'url' },
  ]);

  const { body } = await client.call('POST', '/api/blobs', {});
  const files = [{ kind: 'blob', name: body.name, blob_id: body.blob_id }] as const;
  await threads.sendMessage(http, id, { prompt: 'Like this', files });
  // The size is 2 because the body of the upload above was the two characters of an empty JSON
  // object.
  expect(await workspaces.blobs(http, id)).toMatchObject([{ blobId: body.blob_id, byteSize: 2, name: body.name }]);
});
