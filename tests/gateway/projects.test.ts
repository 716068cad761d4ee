/*
 * Takes projects through their life over HTTP: making, patching, listing and removing. The second
 * test looks at the same threads, workspaces and note before and after their project is removed,
 * to show that they lose the project but aren't lost themselves.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { memoryNotes } from '@vorn/gateway-api/memory-notes';
import { projects } from '@vorn/gateway-api/projects';
import { threads } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test('a project is made, described and listed', async () => {
  const { http, client } = await signIn(await openGateway());
  const devices = [{ deviceId: client.deviceId, workdir: '~/garden' }];
  const { id } = await projects.create(http, { name: 'Garden', icon: 'leaf', devices });
  const nameless = await projects.create(http, { devices: [] });

  // A patch changes only the fields it names: null clears the icon, while the name and the devices
  // stay.
  expect(await projects.patch(http, id, { instructions: 'Water sparingly.', icon: null })).toMatchObject({
    name: 'Garden',
    icon: null,
    instructions: 'Water sparingly.',
    devices,
  });
  expect((await projects.list(http)).items.map((project) => project.id)).toEqual([id, nameless.id]);
  expect((await projects.listAll(http, { named: true })).items).toMatchObject([{ id }]);
  expect((await projects.listAll(http, { named: false })).items).toMatchObject([{ id: nameless.id, name: null }]);
});

test('what belonged to a project stays when the project goes', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  const { items } = await projects.listAll(http, { named: true });
  const { id } = items.find(({ name }) => name === 'Trail map') ?? { id: '' };
  const pathOfNote = 'trail-map/releases.md';
  // Threads are filtered here, workspaces by the gateway. It is a function because it is asked
  // again after the removal.
  const belonging = async () => [
    ...(await threads.listAll(http)).items.filter(({ projectId }) => projectId === id),
    ...(await workspaces.list(http, { projectId: id })),
  ];
  // Without this, the empty list expected after the removal would prove nothing.
  expect(await belonging()).not.toEqual([]);
  expect(await memoryNotes.fetchMemoryNote(http, pathOfNote)).toMatchObject({ projectId: id });
  const socket = client.connect('/ws/notifications');
  await socket.until(({ type }) => type === 'connected');

  await projects.remove(http, id);
  expect(await belonging()).toEqual([]);
  expect(await memoryNotes.fetchMemoryNote(http, pathOfNote)).toMatchObject({
    projectId: null,
    content: expect.stringContaining('Publish before noon'),
  });
  // The removal is announced as an update whose name is null.
  await socket.until(({ type, project }) => type === 'project.updated' && project.id === id && project.name === null);
  await expect(projects.remove(http, id)).rejects.toMatchObject({ code: 'PROJECT_NOT_FOUND' });
  // The space and the question mark have to be encoded to stay part of the path.
  await expect(memoryNotes.fetchMemoryNote(http, 'no/such note?.md')).rejects.toMatchObject({ code: 'NOTE_NOT_FOUND' });
});
