import { projects, type VProject } from '@vorn/gateway-api/projects';
import { expect, test } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';

const idOf = (number: number) => `00000000-0000-4000-8000-00000000000${number}`;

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

test.each<[string, (string | [number, unknown])[], string]>([
  ['the first name, and has yet to answer the others', [[0, wireProject(1, 20, { name: 'A' })]], 'B/C'],
  [
    'only the last name',
    [
      [0, new Error()],
      [1, wireProject(1, 20, { name: 'B' })],
      [2, new Error()],
    ],
    'B/',
  ],
  [
    'none of them',
    [
      [0, new Error()],
      [1, new Error()],
      [2, new Error()],
    ],
    'p1/',
  ],
  [
    'none of them, the last one first',
    [
      [2, new Error()],
      [1, new Error()],
      [0, new Error()],
    ],
    'p1/',
  ],
  [
    'only the first name',
    [
      [1, new Error()],
      [0, wireProject(1, 20, { name: 'A' })],
    ],
    'A/C',
  ],
  ['its time, and another client writes', ['X'], 'B/C'],
  ['none of them, and another client has written', ['X', [0, new Error()], [1, new Error()], [2, new Error()]], 'X/'],
  [
    'the last name, but another client wrote later',
    ['X', [1, wireProject(1, 20, { name: 'B' })], [2, new Error()]],
    'X/',
  ],
])('two names and a description are changed at once, the gateway takes %s', async (_, steps, expected) => {
  const { store, answers, events } = createWaitingStore();
  const { applyProjectUpdated, updateProject } = store.getState();
  applyProjectUpdated(project(1, 10, { description: '' }));
  void updateProject(idOf(1), { name: 'A' });
  void updateProject(idOf(1), { name: 'B' });
  void updateProject(idOf(1), { description: 'C' });
  for (const step of steps) {
    if (typeof step === 'string') applyProjectUpdated(project(1, 50, { name: step, description: '' }));
    else if (step[1] instanceof Error) await answers[step[0]]?.(step[1]);
    else await answers[step[0]]?.({ project: { description: '', ...(step[1] as object) } });
  }
  const [shown] = store.getState().projects;
  expect(`${shown?.name}/${shown?.description}`).toBe(expected);
  const refused = steps.filter((step) => step[1] instanceof Error);
  expect(events.map((event) => event.name === 'opFailed' && event.message)).toEqual(
    refused.map(() => 'Failed to save project'),
  );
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

test('nothing that was on its way when a project went brings it back', async () => {
  const { store, answers } = createWaitingStore();
  const { applyProjectUpdated, fetchProjects, updateProject, deleteProject } = store.getState();
  applyProjectUpdated(project(2, 10));
  void fetchProjects();
  void updateProject(idOf(2), { name: 'A' });
  void deleteProject(idOf(2));
  applyProjectUpdated(project(1, 20, { name: null }));
  await answers[2]?.({});
  applyProjectUpdated(project(2, 20, { name: 'A' }));
  await answers[1]?.({ project: wireProject(2, 20, { name: 'A' }) });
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
  void answers[1]?.(new Error('refused'));
  await expect(refused).rejects.toThrow('refused');

  void deleteProject(idOf(1));
  await answers[2]?.(new Error('refused'));
  expect(events).toMatchObject([{ name: 'opFailed', op: 'deleteProject', message: 'Failed to delete project' }]);
  void deleteProject(idOf(1));
  await answers[3]?.({});
  expect(names(store.getState().projects)).toBe('p2');
  expect(calls.at(-1)?.path).toMatch(/^\/api\/tasks\?/);
});
