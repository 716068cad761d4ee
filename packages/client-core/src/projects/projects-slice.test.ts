import { HttpError } from '@vorn/gateway-api/http-error';
import { projects, type VProject } from '@vorn/gateway-api/projects';
import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf } from '../threads/test-threads';

function wireProject(number: number, time: number, fields: { name?: string | null; description?: string } = {}) {
  return {
    id: idOf(number),
    name: `p${number}`,
    devices: [],
    updated_at: `2025-01-01T00:00:${time}.000Z`,
    ...fields,
  };
}

const project = (...args: Parameters<typeof wireProject>) => projects.VProjectSchema.parse(wireProject(...args));
const nextTask = () => new Promise((resolve) => setTimeout(resolve));
const names = (rows: readonly VProject[]) => rows.map(({ name }) => name).join(' ');

test('a pushed project counts unless a newer one is known; without a name it is none', () => {
  const { store } = createTestStore();
  const { applyProjectUpdated } = store.getState();
  const shown = () => names(store.getState().projects);
  applyProjectUpdated(project(1, 10));
  applyProjectUpdated(project(2, 10));
  applyProjectUpdated(project(1, 20, { name: 'new' }));
  applyProjectUpdated(project(1, 15, { name: 'old' }));
  applyProjectUpdated(project(1, 15, { name: null }));
  expect(shown()).toBe('new p2');
  applyProjectUpdated(project(1, 20, { name: null }));
  applyProjectUpdated(project(3, 20, { name: null }));
  expect(shown()).toBe('p2');
});

test('a fetched list adds to what is known, but undoes no edit and no deletion that came meanwhile', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { store, answers, events, errors } = createWaitingStore();
  const { applyProjectUpdated, fetchProjects, updateProject } = store.getState();
  for (const number of [1, 2, 3, 5]) applyProjectUpdated(project(number, 20));
  void fetchProjects();
  void updateProject(idOf(5), { name: 'mine' });
  applyProjectUpdated(project(2, 30, { name: null }));
  const fetched = [
    wireProject(4, 10),
    wireProject(3, 10, { name: 'old' }),
    wireProject(2, 20),
    wireProject(5, 20),
    { id: 'bad' },
  ];
  await answers[0]?.({ projects: fetched });
  expect(names(store.getState().projects)).toBe('p1 p4 p3 mine');
  expect(store.getState().projectsSynced).toBe(true);
  expect(events).toEqual([{ name: 'rowsDropped', kind: 'project', count: 1 }]);
  void fetchProjects();
  await answers[2]?.(new Error('lost'));
  expect(errors.map(({ label }) => label)).toEqual(['fetchProjects']);
});

test.each([
  ['the first name, and has yet to answer the others', ['take A'], 'B/C'],
  ['only the first name', ['take A', 'refuse'], 'A/C'],
  ['only the last name', ['refuse', 'take B', 'refuse'], 'B/'],
  ['none of them', ['refuse', 'refuse', 'refuse'], 'p1/'],
  ['its time, and another client writes', ['push X'], 'B/C'],
  ['none of them, and another client has written', ['push X', 'refuse', 'refuse', 'refuse'], 'X/'],
  ['the last name, but another client wrote later', ['push X', 'refuse', 'take B', 'refuse'], 'X/'],
])('two names and a description are changed at once, the gateway takes %s', async (_, steps, expected) => {
  const { store, answers, events } = createWaitingStore();
  const { applyProjectUpdated, updateProject } = store.getState();
  applyProjectUpdated(project(1, 10, { description: '' }));
  void updateProject(idOf(1), { name: 'A' });
  void updateProject(idOf(1), { name: 'B' });
  void updateProject(idOf(1), { description: 'C' });
  await nextTask();
  let answered = 0;
  for (const step of steps) {
    const [what, name] = step.split(' ');
    if (what === 'push') applyProjectUpdated(project(1, 50, { name, description: '' }));
    else if (what === 'refuse') await answers[answered++]?.(new Error('refused'));
    else await answers[answered++]?.({ project: wireProject(1, 20, { name, description: '' }) });
  }
  const [shown] = store.getState().projects;
  expect(`${shown?.name}/${shown?.description}`).toBe(expected);
  expect(events.map((event) => event.name === 'opFailed' && event.message)).toEqual(
    steps.filter((step) => step === 'refuse').map(() => 'Failed to save project'),
  );
});

test('edits reach the gateway one after another, so that the last one holds', async () => {
  const { store, answers, calls } = createWaitingStore();
  const { applyProjectUpdated, updateProject } = store.getState();
  applyProjectUpdated(project(1, 10));
  void updateProject(idOf(1), { name: 'A' });
  void updateProject(idOf(1), { name: 'B' });
  await nextTask();
  expect(calls.map(({ body }) => body)).toEqual([{ name: 'A' }]);
  await answers[0]?.(new Error('lost'));
  expect(calls.map(({ body }) => body)).toEqual([{ name: 'A' }, { name: 'B' }]);
});

test('an edit of several fields fails once, and leaves all of them as they were', async () => {
  const { store, answers, calls, events } = createWaitingStore();
  const { applyProjectUpdated, updateProject } = store.getState();
  applyProjectUpdated(project(1, 10));
  const before = store.getState().projects;
  const devices = [{ deviceId: idOf(7), workdir: '/lab' }];
  const saved = updateProject(idOf(1), { icon: 'star', devices });
  void updateProject(idOf(2), { icon: 'star' });
  expect(store.getState().projects).toMatchObject([{ icon: 'star', devices }]);
  await nextTask();
  expect(calls.map(({ body }) => body)).toEqual([{ icon: 'star', devices: [{ device_id: idOf(7), workdir: '/lab' }] }]);
  let atFailure: readonly VProject[] = [];
  store.events.on('opFailed', () => {
    atFailure = store.getState().projects;
  });
  await answers[0]?.(new Error('refused'));
  await saved;
  expect(atFailure).toEqual(before);
  expect(events).toHaveLength(1);
});

test('a project that turns out to be deleted when it is saved disappears, and a fetched list keeps it so', async () => {
  const { store, answers } = createWaitingStore();
  const { applyProjectUpdated, fetchProjects, updateProject } = store.getState();
  applyProjectUpdated(project(1, 10));
  const saved = updateProject(idOf(1), { name: 'A' });
  await nextTask();
  await answers[0]?.(new HttpError(404, null, null));
  expect(await saved).toBe(false);
  expect(store.getState().projects).toEqual([]);
  void fetchProjects();
  await answers[1]?.({ projects: [wireProject(1, 10)] });
  expect(store.getState().projects).toEqual([]);
});

test('nothing that was on its way when a project went brings it back', async () => {
  const { store, answers } = createWaitingStore();
  const { applyProjectUpdated, fetchProjects, updateProject, deleteProject } = store.getState();
  applyProjectUpdated(project(2, 10));
  void fetchProjects();
  void updateProject(idOf(2), { name: 'A' });
  void deleteProject(idOf(2));
  applyProjectUpdated(project(1, 20, { name: null }));
  await answers[1]?.({});
  applyProjectUpdated(project(2, 20, { name: 'A' }));
  await answers[2]?.({ project: wireProject(2, 20, { name: 'A' }) });
  await answers[0]?.({ projects: [wireProject(1, 10), wireProject(2, 10)] });
  expect(store.getState().projects).toEqual([]);
  applyProjectUpdated(project(1, 30));
  expect(names(store.getState().projects)).toBe('p1');
});

test('projects that did not change stay the same for the screen', async () => {
  const { store } = createTestStore({ answer: () => ({ projects: [wireProject(1, 10), wireProject(2, 10)] }) });
  const { applyProjectUpdated, fetchProjects } = store.getState();
  await fetchProjects();
  const before = store.getState().projects;
  await fetchProjects();
  applyProjectUpdated(project(1, 10));
  expect(store.getState().projects).toBe(before);
});

test('creates and deletes projects', async () => {
  const { store, answers, calls, events } = createWaitingStore();
  const { applyProjectUpdated, createProject, deleteProject } = store.getState();
  const created = createProject({ name: 'p1', devices: [] });
  applyProjectUpdated(project(1, 20, { name: 'renamed' }));
  applyProjectUpdated(project(2, 10));
  await answers[0]?.({ project: wireProject(1, 10) });
  expect(await created).toEqual(project(1, 10));
  expect(names(store.getState().projects)).toBe('p2 renamed');
  const refused = createProject({ name: 'p3', devices: [] });
  void answers[1]?.(new HttpError(402, null, null));
  await expect(refused).rejects.toThrow('402');

  void deleteProject(idOf(1));
  await answers[2]?.(new Error('refused'));
  expect(events).toMatchObject([{ name: 'opFailed', op: 'deleteProject', message: 'Failed to delete project' }]);
  void deleteProject(idOf(1));
  await answers[3]?.({});
  expect(names(store.getState().projects)).toBe('p2');
  expect(calls.at(-1)?.path).toMatch(/^\/api\/tasks\?/);
});

test.each([
  { name: 'is there', found: [wireProject(2, 20), wireProject(3, 10)], isMade: true },
  { name: 'is not there', found: [wireProject(2, 20)], isMade: false },
])('a new project whose answer is lost $name: made? $isMade', async ({ found, isMade }) => {
  const { store, answers } = createWaitingStore();
  const { applyProjectUpdated, createProject } = store.getState();
  applyProjectUpdated(project(2, 20, { name: 'p3' })); // an older one of the same name
  const created = createProject({ name: 'p3', devices: [] }).catch(() => null);
  await answers[0]?.(new TypeError('Failed to fetch'));
  await answers[1]?.({ projects: found });
  expect(await created).toEqual(isMade ? project(3, 10) : null);
});

test('a project that the gateway no longer has is deleted, as wished', async () => {
  const { store, answers, events } = createWaitingStore();
  store.getState().applyProjectUpdated(project(1, 10));
  void store.getState().deleteProject(idOf(1));
  await answers[0]?.(new HttpError(404, null, null));
  expect(store.getState().projects).toEqual([]);
  expect(events).toEqual([]);
});

test('a window stays until the gateway has what was changed in a project', async () => {
  const held: Promise<unknown>[] = [];
  const { store, answers } = createWaitingStore({ holdWindowFor: (save) => held.push(save) });
  store.getState().applyProjectUpdated(project(1, 10));
  void store.getState().updateProject(idOf(1), { icon: 'map' });
  await nextTask();
  const isOver = () => Promise.race([Promise.allSettled(held).then(() => true), nextTask().then(() => false)]);
  expect(await isOver()).toBe(false);
  await answers[0]?.(new Error('refused'));
  expect(await isOver()).toBe(true);
});
