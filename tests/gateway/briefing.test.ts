/*
 * Follows a briefing from the request to its end, along with the to-dos that people edit
 * meanwhile. Most tests fake only the date: they ask for a briefing, move the date by ten seconds
 * and read the result. The last one drives a clock shared with the gateway instead, and checks
 * that the store shows edits at once and that they are still there after a reload.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { dashboard } from '@vorn/gateway-api/briefing';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openLiveClient } from './live-client';
import { signIn } from './sign-in';

test('a briefing is written when someone asks for it, once', async () => {
  // Only `Date` is faked. Timers stay real, so that requests to the gateway still come to an end.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { http, client } = await signIn(await openGateway());
  expect(await dashboard.getLatest(http)).toMatchObject({ status: null, briefing: null, createdAt: null });
  // Before the first briefing there is nothing that a to-do could be added to.
  await expect(dashboard.addTodo(http, 'Too early')).rejects.toMatchObject({ status: 404 });

  await client.startThread('Water the plants');
  const { briefingId, status } = await dashboard.refresh(http);
  expect(status).toBe('running');
  // A second request while one is running joins it, and so returns the same id.
  expect((await dashboard.refresh(http)).briefingId).toBe(briefingId);
  vi.setSystemTime(Date.now() + 10_000);
  expect(await dashboard.getLatest(http)).toMatchObject({
    briefingId,
    status: 'completed',
    briefing: { lede: expect.stringContaining('Water the plants'), todos: [] },
  });
});

test('to-dos outlive the next briefing, which adds what waits for the user', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { http } = await signIn(await openGateway({ samples: true }));
  const before = (await dashboard.getLatest(http)).briefing?.todos ?? [];
  // The answer is the whole list, with the new to-do at its end.
  const added = (await dashboard.addTodo(http, 'Buy bread', 'Rye')).at(-1);
  expect(added).toMatchObject({ text: 'Buy bread', detail: 'Rye', source: 'user', bucket: 'active', pinned: false });
  const id = added?.id ?? '';
  await dashboard.patchTodo(http, id, { pinned: true, detail: '' });
  const todos = await dashboard.patchTodo(http, id, { bucket: 'completed' });
  expect(todos).toHaveLength(before.length + 1);
  await expect(dashboard.patchTodo(http, 'gone', { pinned: true })).rejects.toMatchObject({ status: 404 });

  await dashboard.refresh(http);
  expect(await dashboard.getLatest(http)).toMatchObject({ status: 'running', briefing: null });
  vi.setSystemTime(Date.now() + 10_000);
  const { briefing } = await dashboard.getLatest(http);
  // Kept to-dos come first, unchanged and in their order, and suggestions follow. If there were
  // three before, places 0 to 3 must equal the edited list, and place 4 holds the suggestion.
  expect(briefing?.todos.slice(0, todos.length)).toEqual(todos);
  const suggested = briefing?.todos.slice(todos.length) ?? [];
  expect(suggested.map(({ text }) => text)).toEqual(['Answer in “Clean up old order files”']);
  expect(briefing?.citations.map(({ id }) => id)).toEqual(['example/trail-map#42', 'MAP-17', 'example/trail-map#47']);
});

test('a briefing that comes to nothing leaves the one before, with what was changed meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { http, client } = await signIn(await openGateway({ samples: true }));
  const before = await dashboard.getLatest(http);
  await client.call('POST', '/_occasions', { failBriefing: true });
  // The to-do is added after the refresh and before the date moves, thus while the briefing is
  // being written. That is the edit which a failure must not lose.
  const write = async () => {
    await dashboard.refresh(http);
    const todos = await dashboard.addTodo(http, 'Buy bread');
    vi.setSystemTime(Date.now() + 10_000);
    return { todos, latest: await dashboard.getLatest(http) };
  };
  const failed = await write();
  // The status tells of the failure, but the date and the lede are those of the earlier briefing,
  // together with the new to-do.
  expect(failed.latest).toMatchObject({
    status: 'failed',
    createdAt: before.createdAt,
    briefing: { lede: before.briefing?.lede, todos: failed.todos },
  });
  // The failure was ordered for one briefing only, so the same steps now succeed.
  expect((await write()).latest.status).toBe('completed');
});

test('the agent reads the to-do and the thread that a new thread begins with', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  // A to-do with both a thread and a detail is needed, since the agent's message is searched for
  // the to-do's text, its detail and a sentence from that thread.
  const todo = (await dashboard.getLatest(http)).briefing?.todos.find(({ threadId, detail }) => threadId && detail);
  const id = crypto.randomUUID();
  await threads.create(http, {
    id,
    projectId: null,
    prompt: 'compact',
    modelSelection: 'auto',
    extraTodoIds: [todo?.id ?? ''],
    extraThreadIds: [todo?.threadId ?? ''],
  });
  const feed = client.connect(`/ws/tasks/${id}`);
  await feed.until(({ payload }) => payload?.to_status === 'completed');
  const { events } = await threads.listEvents(http, id, { limit: 10 });
  const said = events.map(parseThreadEvent).find((event) => event?.type === 'agent.message');
  for (const read of [todo?.text, todo?.detail, 'Which trails may close in autumn?']) {
    expect(JSON.stringify(said)).toContain(read);
  }
});

test('a to-do ticked as soon as it is added, and another one pinned, are there after a reload, however late the answers', async () => {
  const clock = createDrivenClock();
  const url = await openGateway({ samples: true, clock });
  const person = await signIn(url);
  const { state } = await openLiveClient(url, { person });
  // The default is evaluated at each call, so `told()` reads the present state, while the last
  // line passes in the state of the reloaded client.
  const told = ({ briefing } = state()) =>
    briefing?.todos.map(({ text, bucket, pinned }) => `${text}: ${bucket}${pinned ? ', pinned' : ''}`) ?? [];
  await state().fetchBriefing();
  const before = told();
  const other = state().briefing?.todos.find(({ pinned, bucket }) => !pinned && bucket === 'active')?.id ?? '';

  await person.client.call('POST', '/_faults', { match: '/api/dashboard', delayMs: 2000, times: 100 });
  // None of the edits is awaited. The next line takes the id of the last to-do from the state,
  // which works only if the new one is there before the gateway has answered, and if the gateway
  // later accepts that id.
  const edits = [state().addTodo('Buy bread')];
  edits.push(state().patchTodo(state().briefing?.todos.at(-1)?.id ?? '', { bucket: 'completed' }));
  edits.push(state().patchTodo(other, { pinned: true }));
  const edited = told();
  expect(edited.filter((todo) => !before.includes(todo))).toEqual([
    expect.stringMatching(/: active, pinned$/),
    'Buy bread: completed',
  ]);
  let isSaved = false;
  void Promise.all(edits).then(() => (isSaved = true));
  // The delays pass on the driven clock, so the loop must move it until each edit has been
  // answered.
  while (!isSaved) await clock.advanceAsync(10);
  // Three delays of 2000 ms one after another would come to 6000, so the edits may not all wait
  // for each other.
  expect(clock.now()).toBeLessThan(5000);
  expect(told()).toEqual(edited);

  await person.client.call('DELETE', '/_faults');
  // A new client of the same person starts without the first one's state, so what it shows was
  // saved by the gateway.
  const reloaded = await openLiveClient(url, { person });
  await reloaded.state().fetchBriefing();
  expect(told(reloaded.state())).toEqual(edited);
});
