import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HttpPort } from './http-port';
import { createRecordingHttp } from './recording-http';
import { threads } from './threads';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';
const task = { id: ID, prompt: 'Hi', updated_at: '2026-03-01T10:00:00.000Z' };

// A fresh spy for each test, restored afterwards, so that the counts of warnings below start at
// zero.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('a request carries what was given, null included, and nothing else', async () => {
  const { http, calls } = createRecordingHttp({ task });
  await threads.create(http, { id: ID, projectId: null, prompt: '', modelSelection: 'auto', extraThreadIds: ['t'] });
  await threads.patch(http, ID, { projectId: null });
  await threads.patchQueuedMessage(http, ID, 'm', { lock: false, before: 'n' });
  // `toEqual` takes a member that is undefined for an absent one, so the unset `workspace_id`
  // passes. A null is compared, which matters because a null project takes the thread out of its
  // project.
  expect(calls.map(({ body }) => body)).toEqual([
    { id: ID, project_id: null, prompt: '', model_selection: 'auto', extra_task_ids: ['t'] },
    { project_id: null },
    { lock: false, before: 'n' },
  ]);
});

test('the update of a queued message is repeated only if its caller allows it', async () => {
  // Replaced to get at the fourth argument, the options. The empty reply does no harm, as a reply
  // that doesn't fit gives null and doesn't throw.
  const json = vi.fn<HttpPort['json']>(async () => ({}));
  const http = { ...createRecordingHttp().http, json };
  await threads.patchQueuedMessage(http, ID, 'm', { after: 'n' });
  await threads.patchQueuedMessage(http, ID, 'm', { lock: false }, { idempotent: true });
  expect(json.mock.calls.map(([, , , options]) => options?.idempotent ?? false)).toEqual([false, true]);
});

// The last reply has no `task` member, so the whole reply is taken for the record. Its status of 7
// comes through untouched because `get` doesn't validate the record.
test.each([
  { reply: { task, pending_prompts: [{ kind: 'new' }] }, task, pendingPrompts: [{ kind: 'new' }] },
  { reply: { task }, task, pendingPrompts: [] },
  { reply: { ...task, status: 7 }, task: { ...task, status: 7 }, pendingPrompts: [] },
])('a thread is found in $reply, with the prompts beside it', async ({ reply, ...expected }) => {
  await expect(threads.get(createRecordingHttp(reply).http, ID)).resolves.toEqual(expected);
});

test('a page of the log keeps events that cannot be read', async () => {
  const { http, calls } = createRecordingHttp({ events: [{ seq: 7 }, 'x'], has_more: true });
  await expect(threads.listEvents(http, ID, { beforeSeq: 9, limit: 50 })).resolves.toEqual({
    events: [{ seq: 7 }, 'x'],
    hasMore: true,
  });
  expect(calls[0]?.path).toBe(`/api/tasks/${ID}/events?before_seq=9&limit=50`);
});

test('of a thousand threads every tenth is broken: the others show, and each broken one is counted and warned of', async () => {
  // The remainder is 0 for 0, 10, up to 990, which makes 100 records with a null prompt and 900
  // good ones.
  const tasks = Array.from({ length: 1000 }, (_, i) => (i % 10 ? task : { ...task, prompt: null }));
  const { http } = createRecordingHttp({ tasks, total_count: 1234 });
  const { parsed, totalCount } = await threads.listArchived(http, 1000, 0);
  // The total is the gateway's own count, not the length of this page.
  expect([parsed.items.length, parsed.dropped, totalCount]).toEqual([900, 100, 1234]);
  expect(console.warn).toHaveBeenCalledTimes(100);
});

test('replies that do not fit are warned of and read as nothing, unless they would hide threads', async () => {
  // One reply serves every call below: it has no `task` or `children`, its `tasks` is no array,
  // and its rating of 2 is outside -1 to 1.
  const { http } = createRecordingHttp({ tasks: null, feedback: [{ event_id: ID, rating: 2, comment: '' }] });
  await expect(threads.fetchThreadFeedback(http, ID)).resolves.toEqual([]);
  await expect(threads.patch(http, ID, { title: 'x' })).resolves.toBeNull();
  expect(console.warn).toHaveBeenCalledTimes(2);
  // A list that read as empty would look as if the user had no threads, so these calls reject.
  for (const list of [threads.list(http), threads.listArchived(http, 50, 0), threads.listChildren(http, ID)]) {
    await expect(list).rejects.toThrow();
  }
});
