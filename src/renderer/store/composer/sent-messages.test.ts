import { awaitedAnswer, queuedMessage, refusal } from '@vorn/client-core/sending/test-sending';
import type { StorePorts } from '@vorn/client-core/store/store-context';
import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { type Clock, sleep, systemClock } from '@vorn/gateway-api/clock';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { HOME } from '../navigation/pages';
import { endSession } from '../session/running-session';
import { sessionStateDefaults } from '../sign-in/session-defaults';
import { openTestWindow } from '../test-window';
import { containsSecret } from './secrets/contains-secret';
import { type ComposerPlace, keepSuspect, messageIn, sendWritten } from './sent-messages';

vi.mock('./secrets/contains-secret', () => ({ containsSecret: vi.fn() }));

const place = { slot: `thread:${idOf(1)}`, threadId: idOf(1) };
const { slot } = place;
const notes = { id: 'notes', kind: 'paste', name: 'paste-1', text: 'Long notes' } as const;

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue(); // each refusal is logged
  vi.mocked(containsSecret).mockReset().mockResolvedValue(false);
});
afterEach(() => {
  vi.restoreAllMocks();
  useStore.setState(useStore.getInitialState());
});

/** A connected window with two threads, at rest. */
function openComposer(answer: (call: GatewayCall) => unknown = () => undefined, ports: Partial<StorePorts> = {}) {
  const window = openTestWindow({
    store: useStore,
    ports,
    threads: [testThread(1, 1), testThread(2, 2)],
    answer: (call) => answer(call) ?? {},
  });
  const ids = [idOf(1), idOf(2)];
  const threadFeedConnected = new Map(ids.map((id) => [id, true]));
  const messagesByThread = new Map(ids.map((id) => [id, new Map()]));
  window.setDomain({ notificationConnected: true, threadsSynced: true, threadFeedConnected, messagesByThread });
  return {
    ...window,
    /** Puts the text into the composer and presses Enter. */
    enter(text: string, at: ComposerPlace = place, options = {}) {
      window.app().setInputDraft(at.slot, text);
      return sendWritten(at, options);
    },
    /** What the gateway was asked to do, in order. */
    posts: () =>
      window.calls.filter(({ method }) => method === 'POST').map(({ path, body }) => [path, body] as [string, object]),
    prompts: () => window.calls.flatMap(({ body }) => (body as { prompt?: string } | undefined)?.prompt ?? []),
  };
}

/** The next scan takes until the test answers. */
function slowScan() {
  const scan = awaitedAnswer();
  vi.mocked(containsSecret).mockReturnValueOnce(scan.promise as Promise<boolean>);
  return scan;
}

test('what stood in the composer at Enter goes to its thread, whatever comes after', async () => {
  const { app, enter, posts } = openComposer();
  const scan = slowScan();
  app().addAttachment(slot, notes);
  const isSent = enter('Fix the build ');
  app().setInputDraft(slot, `${app().inputDraft(slot)}my key`);
  app().openPage({ type: 'thread', id: idOf(2) });
  scan.resolve(false);
  expect(await isSent).toBe(true);
  expect(containsSecret).toHaveBeenCalledExactlyOnceWith('Fix the build\nLong notes');
  const files = [{ kind: 'paste', name: 'paste-1', text: 'Long notes' }];
  expect(posts()).toMatchObject([[`/api/tasks/${idOf(1)}/messages`, { prompt: 'Fix the build', files }]]);
  expect([app().inputDraft(slot), app().attachedFiles(slot)]).toEqual(['my key', []]);
});

test.each([
  ['OneTwo', true, 'Two'],
  ['Two', true, 'Two'],
  ['Zero\n\nOne', false, 'Zero\n\nOne'],
])('a message leaves once, and not before an earlier one that has come back: %j', async (now, isSent, left) => {
  const { app, enter, prompts } = openComposer();
  vi.spyOn(console, 'warn').mockReturnValue();
  const scan = slowScan();
  const sends = [enter('One'), sendWritten(place)];
  app().setInputDraft(slot, now);
  scan.reject(new Error('the scan broke'));
  expect(await Promise.all(sends)).toEqual([isSent, false]);
  expect([prompts(), app().inputDraft(slot)]).toEqual([isSent ? ['One'] : [], left]);
});

test('Enter in an empty composer steers the first queued message, but not while a message is under way', async () => {
  const first = queuedMessage('first', 3);
  const { domain, enter, calls } = openComposer(({ method }) => (method === 'PATCH' ? first : undefined));
  domain().bootstrapQueue(idOf(1), [
    queuedMessage('steered', 1, { state: 'steered', steered_at: '2026-03-01T10:00:00.000Z' }),
    first,
    queuedMessage('second', 4),
  ]);
  const steered = () => calls.flatMap(({ path, body }) => ((body as { steer?: true })?.steer ? path : []));
  const scan = slowScan();
  const isSent = enter('Go');
  expect(await sendWritten(place)).toBe(false);
  expect(steered()).toEqual([]);
  scan.resolve(false);
  expect(await isSent).toBe(true);
  expect(calls.find(({ method }) => method === 'POST')?.body).toMatchObject({ prompt: 'Go', queued: true });
  await enter(' ');
  expect(steered()).toEqual([`/api/tasks/${idOf(1)}/messages/${first.id}`]);
});

test.each([
  ['stops', undefined],
  ['goes on', true],
])('a message that is sent right after "Stop" waits until the agent %s', async (does, queued) => {
  const after: Clock['after'] = (ms, task) => systemClock.after(ms / 20, task);
  const { domain, enter, posts } = openComposer(undefined, { clock: { ...systemClock, after } });
  void domain().cancelThread(idOf(1));
  domain().applyThreadTransition(idOf(1), 'running', null, timeOf(5)); // had just begun
  const isSent = enter('Do this instead');
  await sleep(50);
  expect(posts()).toHaveLength(1);
  if (does === 'stops') domain().applyThreadTransition(idOf(1), 'cancelled', null, timeOf(6));
  expect(await isSent).toBe(true);
  expect(posts()[1]?.[1]).toEqual({ prompt: 'Do this instead', client_event_id: expect.any(String), queued });
});

test('a message with a secret stays in the composer until the user has decided', async () => {
  const { app, enter, prompts } = openComposer();
  const isAsked = () => messageIn(app(), slot, 'suspect') !== undefined;
  const confirm = () => sendWritten(place, { isConfirmed: true });
  vi.mocked(containsSecret).mockResolvedValue(true);
  expect(await enter('token')).toBe(false);
  expect([isAsked(), app().inputDraft(slot)]).toEqual([true, 'token']);
  keepSuspect(slot);
  expect([isAsked(), app().inputDraft(slot), prompts()]).toEqual([false, 'token', []]);

  await sendWritten(place);
  app().setInputDraft(slot, 'token, and more'); // typed before the question was there
  expect(await Promise.all([confirm(), confirm()])).toEqual([true, false]);
  expect([prompts(), app().inputDraft(slot)]).toEqual([['token'], ', and more']);
  expect(containsSecret).toHaveBeenCalledTimes(2);

  // Nobody has been asked about what has been written since.
  expect(await confirm()).toBe(false);
  expect(isAsked()).toBe(true);
});

test('a message that has failed and is sent again keeps its id, since it may have arrived, until it is changed', async () => {
  const { app, enter, posts } = openComposer(({ method }) => {
    if (method === 'POST') throw refusal(409);
  });
  app().addAttachment(slot, notes);
  await enter('Fix the build');
  await sendWritten(place);
  await enter(`${app().inputDraft(slot)} now`);
  await sendWritten(place);
  const ids = posts().map(([, body]) => (body as { client_event_id: string }).client_event_id);
  expect(ids).toEqual([ids[0], ids[0], ids[2], ids[2]]);
  expect(ids[2]).not.toBe(ids[0]);
});

test('a thread that could not be started keeps its ids, until its message is changed or the thread is gone', async () => {
  const { app, domain, enter, posts } = openComposer(({ method }) => {
    if (method === 'POST') throw refusal(409);
  });
  const draft = { slot: `newThread:${app().selectedTabId}`, threadId: null };
  const latest = () => posts().at(-1)?.[1] as { id: string; client_event_id: string };
  await enter('Fix the build', draft);
  const first = latest();
  await sendWritten(draft);
  expect(latest()).toEqual(first);
  await enter('Fix the tests', draft);
  const second = latest();
  expect([second.id, second.client_event_id]).not.toEqual([first.id, first.client_event_id]);

  const thread = testThread(3, 3);
  domain().upsertThread({ ...thread, id: second.id, deleteAfter: thread.updatedAt });
  expect(await sendWritten(draft)).toBe(false);
  const third = latest();
  expect(third.id).not.toBe(second.id);
  app().setInputDraft(draft.slot, `${app().inputDraft(draft.slot)}\n\nThen rest`);
  domain().upsertThread({ ...thread, id: third.id }); // the gateway has it after all
  expect(app().inputDraft(draft.slot)).toBe('Then rest');
});

test('a plan that is used up refuses the message and its goal, until the gateway says otherwise', async () => {
  let usedPct = 100;
  const { app, domain, enter, posts } = openComposer(({ path }) =>
    path.startsWith('/api/usage')
      ? { period_start: '', period_end: '', premium: { usage_pct: usedPct }, standard: { usage_pct: usedPct } }
      : undefined,
  );
  await domain().fetchUsage();
  expect(await enter('Fix the build', place, { asGoal: true })).toBe(false);
  expect([app().inputDraft(slot), posts()]).toEqual(['Fix the build', []]);
  expect(app().toasts).toMatchObject([{ title: 'Plan usage exhausted', type: 'error' }]);
  usedPct = 5;
  expect(await sendWritten(place)).toBe(true);
  expect(posts()).toHaveLength(1);
});

test('a message becomes the goal before it is sent, once, or comes back', async () => {
  const refused = ['/api/goals', '/messages'];
  const { app, enter, posts } = openComposer(({ path }) => {
    if (refused[0] && path.endsWith(refused[0])) {
      refused.shift();
      throw refusal(409);
    }
    if (path === '/api/goals') return { id: idOf(9), task_id: idOf(1), objective: 'Ship it', state: 'executing' };
  });
  expect(await enter('Ship it', place, { asGoal: true })).toBe(false);
  expect(app().inputDraft(slot)).toBe('Ship it');
  expect(await sendWritten(place, { asGoal: true })).toBe(false);
  expect(await sendWritten(place, { asGoal: true })).toBe(true);
  const message = `/api/tasks/${idOf(1)}/messages`;
  expect(posts().map(([path]) => path)).toEqual(['/api/goals', '/api/goals', message, message]);
});

test.each([
  ['A sign-in that ran out leaves the text', {}, 'Fix the build'],
  ['A sign-out leaves nothing', { ...sessionStateDefaults(), sidebarScopeKey: null }, ''],
])('%s of a message that was being looked at', async (_, left, text) => {
  const { app, setApp, enter, prompts } = openComposer();
  const scan = slowScan();
  const isSent = enter('Fix the build');
  endSession();
  setApp(left);
  scan.resolve(true);
  expect(await isSent).toBe(false);
  expect([app().inputDraft(slot), prompts()]).toEqual([text, []]);
});

test('a new thread takes the place of its draft, also behind a tab to which the user has gone', async () => {
  const { app, enter } = openComposer();
  const draftTab = app().selectedTabId ?? '';
  const scan = slowScan();
  const isSent = enter('Fix the build', { slot: `newThread:${draftTab}`, threadId: null });
  app().openNewThreadTab();
  const { selectedTabId } = app();
  scan.resolve(false);
  expect(await isSent).toBe(true);
  expect(app()).toMatchObject({ selectedTabId, currentThreadId: null });
  expect(app().tabs.map(({ page }) => page.type)).toEqual(['thread', 'newThread']);
});

test('what is written while a message is looked at goes on in the thread that it starts', async () => {
  const { app, setApp, enter, posts } = openComposer();
  setApp({ appView: HOME });
  const scan = slowScan();
  const isSent = enter('Fix the build', { slot: 'home', threadId: null });
  app().setInputDraft('home', 'Fix the build\nPlease');
  scan.resolve(false);
  expect(await isSent).toBe(true);
  expect(posts()).toMatchObject([['/api/tasks', { prompt: 'Fix the build' }]]);
  expect([app().inputDraft('home'), app().inputDraft(`thread:${app().currentThreadId}`)]).toEqual(['', 'Please']);
});
