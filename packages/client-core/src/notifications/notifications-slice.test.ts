/*
 * Runs the notification part of the store against a fake gateway and a fake channel, from the
 * first connection to the end of the session. openWindow builds a store, connects it and lets the
 * first reading of the log finish; a test then pushes live rows or signals and looks at unread
 * threads, events and requests. Windows that share a storage act as restarts of one client, with
 * the log as the gateway's memory between them. The fake gateway never changes the log itself, so
 * a test that acknowledges a thread must also mark its row.
 */
import type { IncomingAsk } from '@vorn/gateway-api/asks';
import type { VThread } from '@vorn/gateway-api/thread';
import { beforeEach, expect, test, vi } from 'vitest';
import { refusal } from '../sending/test-sending';
import { createTestStore, type GatewayCall } from '../store/test-store';
import { idOf, testThread } from '../threads/test-threads';
import { selectPushContinuityToken, selectThreadUnread } from './notifications-slice';
import { createFakeChannel, createMemoryStorage, row, transitionRow } from './test-notifications';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/** A window that has just opened, with a gateway that has this log. `storage` is what earlier windows have left. */
async function openWindow({
  log = [] as ReturnType<typeof row>[],
  storage = createMemoryStorage(),
  threads = [] as VThread[],
  answer = (_: GatewayCall): unknown => undefined,
} = {}) {
  const channel = createFakeChannel(storage);
  const window = createTestStore({
    ports: { notifications: channel.port },
    // A test's own answer goes first; undefined hands the call on to the defaults below.
    answer(call) {
      const special = answer(call);
      if (special !== undefined) return special;
      // The limit and the order are part of the pattern, so a history request in another form gets
      // no page. The cursor may be -1, for a log that is read from its start.
      const after = /^\/api\/notifications\?after_seq=(-?\d+)&limit=200&order=asc$/.exec(call.path)?.[1];
      if (after === undefined) return { count: 1, acknowledged_at: null };
      // Works because a row's index is its seq. The log is sliced at the time of the request, so
      // rows that a test pushes later are found by later requests.
      const rest = log.slice(Number(after) + 1);
      return { notifications: rest.slice(0, 200), head_seq: log.length - 1, has_more: rest.length > 200 };
    },
  });
  const reconcile = vi.fn(async () => {});
  const applyThreadTransition = vi.fn();
  // Set before the connection is made, so that the very first reconcile and the first missed rows
  // already reach these mocks.
  window.store.setState({ reconcile, applyThreadTransition, threads });
  window.store.getState().connectNotifications();
  // An empty log gives a head of -1, which leaves nothing to read.
  channel.connect(log.length - 1);
  await window.clock.advanceAsync(0);
  const state = window.store.getState;
  // Turns thread ids back into the numbers given to idOf, in the order in which the map holds
  // them.
  const unread = () => [...state().unackedSeqByThread.keys()].map((id) => Number(id.slice(-12)));
  return { ...window, channel, state, reconcile, applyThreadTransition, unread };
}

test('nothing is missing from what the user has yet to read: not what came while the window was closed, not what was there before', async () => {
  const storage = createMemoryStorage();
  const log = [transitionRow(0, 1), transitionRow(1, 2)];
  const first = await openWindow({ log, storage });
  expect(first.unread()).toEqual([1, 2]);
  await first.state().acknowledgeThreadNotifications(idOf(2));
  // The gateway's side of the acknowledgement: the next window learns from this row that thread 2
  // was read.
  log[1] = transitionRow(1, 2, {}, '2026-06-02');

  // Row 2 belongs to thread 2 again, which makes it unread once more. The log now has 500 rows, so
  // the second window needs three pages of at most 200.
  for (let seq = 2; seq < 500; seq++) log.push(transitionRow(seq, seq));
  const second = await openWindow({ log, storage });
  expect(second.unread()).toEqual([1, ...log.slice(2).map(({ seq }) => seq)]);
});

test('a thread that waits stays unread over every start, however much has followed', async () => {
  const storage = createMemoryStorage();
  const readThreads = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => transitionRow(from + index, 2, {}, '2026-06-02'));
  // The unread row 10 lies far more than the usual 1000 rows before the end, so looking back by
  // that number alone would miss it.
  const log = [...readThreads(0, 10), transitionRow(10, 1), ...readThreads(11, 2000)];
  // Each value is the log's length at that point, so the ten rows pushed afterwards continue its
  // numbering. The second window starts after min(1999 - 1000, 10 - 1) = 9 and finds row 10 again.
  for (const seq of [2000, 2010]) {
    expect((await openWindow({ log, storage })).unread()).toEqual([1]);
    log.push(...readThreads(seq, seq + 10));
  }
  const last = await openWindow({ log, storage });
  expect(last.unread()).toEqual([1]);

  // Once the user has read the old thread, the next window no longer reads so much.
  await last.state().acknowledgeThreadNotifications(idOf(1));
  log[10] = transitionRow(10, 1, {}, '2026-06-02');
  // A live row moves the cursor, and with it the position of the oldest unread row is saved anew.
  // Without it the storage would still point at row 10.
  last.channel.receive(transitionRow(2020, 2));
  log.push(...readThreads(2020, 2021));
  // Gives the writes to the storage time to finish before the next window loads from it.
  await last.clock.advanceAsync(0);
  const { calls, unread } = await openWindow({ log, storage });
  expect(unread()).toEqual([]);
  // 2020 - 1000 = 1020: with the old thread read, the fixed look back decides where reading
  // starts.
  expect(calls[0]?.path).toContain('after_seq=1020');
});

test('what is still on its way for one user does not reach the next', async () => {
  const pages: ((page: object) => void)[] = [];
  // The first request hangs until the test resolves it. Later ones find a page in the list and get
  // the default answer.
  const answer = () => (pages.length === 0 ? new Promise((resolve) => pages.push(resolve)) : undefined);
  const { clock, channel, unread } = await openWindow({ log: [transitionRow(0, 1)], answer });
  channel.connect(0, 'ada');
  // The late answer names thread 2, while the log that the second user reads names thread 1. Had
  // the late page been applied, thread 2 would show up as unread.
  pages[0]?.({ notifications: [transitionRow(0, 2)], head_seq: 0, has_more: false });
  await clock.advanceAsync(0);
  expect(unread()).toEqual([1]);
});

test('what was missed changes threads that the store holds, and leaves the others to their list', async () => {
  const threads = [testThread(1, 0)];
  const log = [transitionRow(0, 1), transitionRow(1, 2)];
  const { applyThreadTransition } = await openWindow({ log, threads });
  // Both rows were missed, but thread 2 is not in the store, so its transition is not applied.
  expect(applyThreadTransition.mock.calls.map(([id]) => id)).toEqual([idOf(1)]);
});

test.each([
  { payload: { title: 'Ship it' }, notice: { title: 'Unread chat', threadTitle: 'Ship it', severity: 'info' } },
  {
    payload: { to_status: 'failed' },
    notice: { title: 'Error in chat', threadTitle: 'Untitled chat', severity: 'error' },
  },
  {
    payload: { to_status: 'suspended', reason: 'awaiting_approval' },
    notice: { title: 'Chat action required', threadTitle: 'Untitled chat', severity: 'info' },
  },
  { payload: { to_status: 'suspended', reason: 'awaiting_device' }, notice: null },
  { payload: { to_status: 'cancelled' }, notice: null },
])('a thread elsewhere that becomes $payload is unread, with the notice $notice', async ({ payload, notice }) => {
  const { channel, events, state, applyThreadTransition } = await openWindow();
  const transition = transitionRow(0, 1, payload);
  channel.receive(transition);
  // The same event a second time: it must add neither a second notice nor a second transition.
  channel.receive(transition);
  expect(selectThreadUnread(state(), idOf(1))).toBe(true);
  expect(events).toEqual(notice ? [{ name: 'threadFinished', threadId: idOf(1), ...notice }] : []);
  // These defaults mirror what transitionRow fills in when the payload names no status or reason.
  const { to_status = 'completed', reason = null } = payload as { to_status?: string; reason?: string };
  // Holds for the rows without a notice as well: a cancelled thread tells the user nothing, yet
  // its status reaches the store.
  expect(applyThreadTransition.mock.calls).toEqual([[idOf(1), to_status, reason, transition.timestamp]]);
});

test('a thread on the screen is read as it ends, and one that was read elsewhere stays read', async () => {
  const { channel, calls, events, unread } = await openWindow({ log: [transitionRow(0, 1, {}, '2026-06-02')] });
  channel.visibleThreadId = idOf(2);
  // Thread 2 is on the screen, so its row is acknowledged up to seq 1 at once instead of becoming
  // unread. Thread 1 came from the log with an acknowledgement and stays read too.
  channel.receive(transitionRow(1, 2));
  expect(unread()).toEqual([]);
  expect(events).toEqual([]);
  const body = { up_to_seq: 1, task_id: idOf(2) };
  expect(calls.at(-1)).toEqual({ method: 'POST', path: '/api/notifications/batch-acknowledge', body });
});

test('a thread is read when it is opened, unless the gateway cannot be told', async () => {
  let isRefusing = false;
  const answer = ({ method }: GatewayCall) => {
    if (method === 'POST' && isRefusing) throw new Error('refused');
  };
  const { channel, state, calls, errors, events, unread } = await openWindow({ answer });
  channel.receive(transitionRow(0, 1));
  state().markThreadUnread(idOf(1));
  isRefusing = true;
  // Not awaited yet: the next check shows that the thread counts as read before the gateway has
  // answered. The refusal then puts it back.
  const acknowledged = state().acknowledgeThreadNotifications(idOf(1));
  expect(unread()).toEqual([]);
  await acknowledged;
  expect(unread()).toEqual([1]);
  expect(errors).toMatchObject([{ label: 'acknowledgeThreadNotifications' }]);

  isRefusing = false;
  await state().acknowledgeThreadNotifications(idOf(1));
  const sent = calls.length;
  // Nothing is unread any more, so no request goes out.
  await state().acknowledgeThreadNotifications(idOf(1));
  expect(unread()).toEqual([]);
  expect(calls).toHaveLength(sent);
  // Three calls give three events, including the call that was refused and the one that had
  // nothing to send.
  expect(events.filter(({ name }) => name === 'threadNotificationsRead')).toHaveLength(3);
});

test('what was read during an outage is read everywhere after it, unless more has come since or the gateway refuses', async () => {
  let isOut = true;
  const answer = ({ method, body }: GatewayCall) => {
    if (method !== 'POST' || !isOut) return;
    const isDeleted = (body as { task_id: string }).task_id === idOf(4);
    // A 404 is an answer, and a final one; the plain error stands for a request that got none.
    // Only the second kind is worth repeating after the outage.
    throw isDeleted ? refusal(404) : new Error('no answer');
  };
  const { channel, state, calls, clock, unread } = await openWindow({ answer });
  channel.visibleThreadId = idOf(1);
  channel.receive(transitionRow(0, 1));
  channel.receive(transitionRow(1, 2));
  channel.receive(transitionRow(2, 3));
  channel.receive(transitionRow(3, 4));
  for (const thread of [2, 3, 4]) await state().acknowledgeThreadNotifications(idOf(thread));
  channel.visibleThreadId = null;
  // Thread 3 was read up to row 2, and row 4 comes after that. The reading is still told later, up
  // to 2, but the thread stays unread.
  channel.receive(transitionRow(4, 3));
  // Takes back the reading of thread 2, which must then not be told to the gateway.
  state().markThreadUnread(idOf(2));
  isOut = false;
  // Empties the recorded calls in place, so that the failed requests of the outage are not counted
  // below.
  calls.length = 0;
  // The second connection shows that a reading, once told, is not told again.
  for (let connection = 0; connection < 2; connection++) {
    channel.connect(4);
    await clock.advanceAsync(0);
  }
  const told = calls.flatMap(({ method, body }) => (method === 'POST' ? body : []));
  expect(told).toEqual([
    { up_to_seq: 0, task_id: idOf(1) },
    { up_to_seq: 2, task_id: idOf(3) },
  ]);
  // Thread 1 is gone because its reading got through. Thread 2 was marked unread, thread 4 was
  // refused, and thread 3 has the newer row.
  expect(unread()).toEqual([2, 4, 3]);
});

test("another person's question is told as it comes; one that was missed waits in the inbox", async () => {
  const question = {
    prompt_id: idOf(1),
    task_id: idOf(2),
    asker_label: 'Ada',
    summary: 'Which loom?',
    question_count: 1,
  };
  const log = [row(0, 'notification.ask_received', question)];
  const { channel, clock, store, events, reconcile } = await openWindow({ log });
  // False means that the list was not fetched, which is what makes the reconcile below necessary.
  const fetchAsks = vi.fn(async () => false);
  store.setState({ fetchAsks });
  reconcile.mockClear();
  channel.receive(row(1, 'notification.ask_received', question));
  // A single event: the missed row 0 carries the same question but raised none.
  expect(events).toEqual([{ name: 'askReceived', promptId: idOf(1), askerLabel: 'Ada', summary: 'Which loom?' }]);
  expect(fetchAsks).toHaveBeenCalledOnce();
  await clock.advanceAsync(0);
  expect(reconcile).toHaveBeenCalledOnce(); // the reconcile retries until it has the list
});

test('what was missed about the account changes nothing by itself, and is told only if it still holds', async () => {
  const user = { id: 'grace', name: 'Grace', email: null, avatar_url: null, plan: 'pro' };
  const usage = { period_start: '2026-06-01T00:00:00Z', period_end: '2026-07-01T00:00:00Z' };
  let refusals = 1;
  const answer = ({ path }: GatewayCall) => {
    // The first request for the session fails and later ones succeed, as the counter falls with
    // each of them.
    if (path === '/api/session' && refusals-- > 0) throw new Error('refused');
    if (path === '/api/session') return { user, client: { min_version: null } };
    if (path === '/api/usage')
      return { ...usage, premium: { usage_pct: 104 }, standard: { usage_pct: 12 }, promo: null };
  };
  const lastMonth = { timestamp: '2026-05-03T00:00:00Z' };
  // Row 1 names the current plan but dates from before the usage period; row 2 names a plan the
  // user isn't on. Standard usage is at 12 and there is no promo, so rows 3 and 7 no longer hold.
  // Premium is at 104, beyond the warning of row 4, which leaves rows 5 and 6 to share one notice.
  const log = [
    transitionRow(0, 1),
    { ...row(1, 'account.plan_changed', { from_plan: 'free', to_plan: 'pro' }), ...lastMonth },
    row(2, 'account.plan_changed', { from_plan: 'pro', to_plan: 'max' }),
    row(3, 'account.quota_exhausted', { tier: 'standard' }),
    row(4, 'account.quota_warning', { tier: 'premium' }),
    row(5, 'account.quota_exhausted', { tier: 'premium' }),
    row(6, 'account.quota_exhausted', { tier: 'premium' }),
    row(7, 'account.promo_granted', { plan: 'max', expires_at: '2026-06-30' }),
  ];
  const storage = createMemoryStorage();
  const { clock, channel, calls, events, state } = await openWindow({ log, storage, answer });
  // The session request was refused, so it isn't known yet what still holds, and nothing is told.
  expect(events).toEqual([]);
  // The head is still 7, so no page is read again. The connection just repeats the check of the
  // account.
  channel.connect(7);
  await clock.advanceAsync(0);
  expect(events).toMatchObject([{ name: 'accountNoticed', title: 'Premium usage exhausted' }]);
  // The plan comes from the session's answer; applying row 2 would have made it max.
  expect(state().user?.plan).toBe('pro');
  expect(calls.map(({ path }) => path).slice(2)).toEqual(['/api/session', '/api/usage']);

  // The next window reads all of this again.
  log.push(row(8, 'account.plan_changed', { from_plan: 'max', to_plan: 'pro' }));
  const next = await openWindow({ log, storage, answer });
  // Premium usage is still at 104, but rows 5 and 6 were dealt with by the earlier window. Row 8
  // is new and agrees with the user's plan, so it alone is told.
  expect(next.events).toMatchObject([{ name: 'accountNoticed', title: 'Your plan has been updated' }]);
});

// A date that can't be parsed, such as "soon", falls back to the wording without a date. For a
// real one the pattern checks little more than the day, 5, because the rest of the format may
// vary.
test.each([
  [
    'quota_exhausted',
    { tier: 'premium' },
    'Premium usage exhausted',
    /premium usage limits\. Switch to a standard model/,
  ],
  ['quota_warning', { tier: 'standard' }, 'Approaching 80% standard usage', undefined],
  ['promo_granted', { plan: 'max', expires_at: '2026-03-05T12:00:00Z' }, /free month/, /Free until .*5.*, no card/],
  ['promo_granted', { plan: 'max', expires_at: 'soon' }, /free month/, /Free for one month, no card/],
])('tells at once of account.%s %o', async (type, payload, title, body) => {
  const { channel, clock, events } = await openWindow();
  channel.receive(row(0, `account.${type}`, payload));
  await clock.advanceAsync(0);
  const text = (expected: string | RegExp) => expect.stringMatching(expected);
  // A row without an expected body leaves that field out of the comparison, so any body would pass
  // there.
  expect(events).toMatchObject([{ name: 'accountNoticed', title: text(title), ...(body && { body: text(body) }) }]);
});

test('with both tiers used up, one notice says so, instead of two that send people to the other tier', async () => {
  const usage = { period_start: '2026-06-01T00:00:00Z', period_end: '2026-07-01T00:00:00Z', promo: null };
  const answer = ({ path }: GatewayCall) =>
    path === '/api/usage' ? { ...usage, premium: { usage_pct: 104 }, standard: { usage_pct: 100 } } : undefined;
  const { channel, clock, events } = await openWindow({ answer });
  // The index of each tier serves as its seq: standard is row 0 and premium row 1.
  for (const [seq, tier] of ['standard', 'premium'].entries())
    channel.receive(row(seq, 'account.quota_exhausted', { tier }));
  await clock.advanceAsync(0);
  const notice = { title: 'Plan usage exhausted', dedupeKey: 'quota-exhausted' };
  // There are still two events, one for each row. The shared dedupeKey marks them as the same
  // notice.
  expect(events).toMatchObject([notice, notice]);
});

// The kind alone doesn't settle the message: 4003 and 4426 are both terminal but read differently,
// as do the two reconnecting rows. An auth event follows just the first two codes.
test.each([
  [4001, 'paused', 'Reconnecting...', 'stale'],
  [4003, 'terminal', 'Session expired. Please log in again.', 'expired'],
  [4429, 'reconnecting', 'Too many connections. Retrying...', null],
  [undefined, 'reconnecting', 'Reconnecting...', null],
  [4426, 'terminal', 'Connection lost.', null],
] as const)('after a close with %s, %s: "%s"', async (code, kind, message, authClosed) => {
  const { channel, events, state } = await openWindow();
  channel.handlers?.onDisconnect(code, kind);
  expect(state()).toMatchObject({ notificationConnected: false, statusMessage: message });
  expect(events).toEqual(authClosed ? [{ name: 'notificationAuthClosed', kind: authClosed }] : []);
});

test('no push counts as seen in a row over a new connection, a lost frame or a time without connection', async () => {
  const { clock, channel, reconcile, state } = await openWindow();
  const token = () => selectPushContinuityToken(state());
  const tokens = [token()];
  channel.handlers?.onChannelAnomaly('gap');
  tokens.push(token());
  channel.handlers?.onChannelAnomaly('gap');
  tokens.push(token());
  channel.connect(-1);
  tokens.push(token());
  // Four distinct tokens: the opening, both gaps and the new connection. Two gaps in a row must
  // differ as well, or a push lost between them would go unnoticed.
  expect(new Set(tokens).size).toBe(4);
  // Moves time on before counting, so that calls put off by up to five seconds are included.
  clock.advance(5000);
  expect(reconcile).toHaveBeenCalledTimes(4); // each connection, and the two gaps

  state().disconnectNotifications();
  // Without a connection there is no token to compare with, so no continuity can be claimed.
  expect(token()).toBeUndefined();
});

test('what was removed elsewhere leaves the right list', async () => {
  const { channel, store, events } = await openWindow();
  const removed: string[][] = [];
  // Names the list in each record, so the check below also catches an id that is taken from the
  // wrong list.
  const removeFrom = (list: string) => (id: string) => {
    removed.push([list, id]);
    return null;
  };
  store.setState({
    dropDevice: removeFrom('devices'),
    removeAutomation: removeFrom('automations'),
    dismissAsk: removeFrom('asks'),
  });
  channel.handlers?.onSignal({ type: 'device.removed', durable: false, device_id: idOf(1) });
  // Carries two ids; the automation's must be used, not the thread's.
  channel.handlers?.onSignal({ type: 'automation.removed', durable: false, automation_id: idOf(2), task_id: idOf(3) });
  channel.handlers?.onSignal({ type: 'ask.resolved', durable: false, prompt_id: idOf(4) });
  channel.handlers?.onSignal({ type: 'session.revoked', durable: false });
  expect(removed).toEqual([
    ['devices', idOf(1)],
    ['automations', idOf(2)],
    ['asks', idOf(4)],
  ]);
  expect(events).toEqual([{ name: 'sessionRevoked' }]);
});

test('a new thread may work on a question that another window has handed over', async () => {
  const { channel, store } = await openWindow();
  const fetchAsks = vi.fn(async () => true);
  store.setState({ fetchAsks });
  const hearOf = (number: number) =>
    channel.handlers?.onSignal({ type: 'task.updated', durable: false, task: testThread(number, 0) });
  // No question is waiting, so even a new thread gives no reason to fetch the list.
  hearOf(1);
  expect(fetchAsks).not.toHaveBeenCalled();
  store.setState({ incomingAsks: [{ promptId: idOf(9) } as IncomingAsk] });
  // Thread 1 has been heard of before, so of these two signals the one for thread 2 accounts for
  // the fetch.
  hearOf(1);
  hearOf(2);
  expect(fetchAsks).toHaveBeenCalledOnce();
});

test('a question that is settled leaves the screen, and no answer that got lost brings it back', async () => {
  // Replaced once the answer is sent, because the function that rejects that request doesn't exist
  // before then.
  let loseAnswer = () => {};
  const answer = ({ path }: GatewayCall) =>
    path.endsWith('/prompts')
      ? new Promise((_, reject) => {
          loseAnswer = () => reject(new Error('lost'));
        })
      : undefined;
  const { channel, state } = await openWindow({ answer });
  const ask = (thread: string, prompt_id: string) => {
    const questions = [{ question: 'Shall I?', header: null, freetext: true, options: null, multi_select: false }];
    state().surfaceAskUserPrompt(thread, { prompt_id, tool_use_id: 'ask', content: { questions } });
  };
  ask('shown', idOf(4));
  ask('answered', idOf(5));
  // Not awaited here, since its request stays open until loseAnswer is called.
  const answered = state().respondToAskUser('answered', 'Yes');
  for (const prompt of [4, 5]) {
    channel.handlers?.onSignal({ type: 'ask.resolved', durable: false, prompt_id: idOf(prompt) });
  }
  // The request fails after the question was settled. Restoring the prompt for another try would
  // now show a question that nobody can answer.
  loseAnswer();
  await answered;
  expect([...state().pendingPromptsByThread.keys()]).toEqual([]);
});

test('reads no further once it is disconnected, and forgets how far anyone has read when the session ends', async () => {
  const storage = createMemoryStorage();
  const log = [transitionRow(0, 1)];
  const answer = () => {
    throw new Error('refused');
  };
  // The one history request fails, which leaves a retry waiting on the clock.
  const { calls, clock, channel, state } = await openWindow({ log, storage, answer });
  channel.receive(transitionRow(1, 2));
  state().disconnectNotifications();
  // Long enough for several retries, had the disconnection not stopped them.
  await clock.advanceAsync(60_000);
  expect(calls).toHaveLength(1);

  // Another user in another environment: the reset must clear by prefix, not just the current
  // user's keys. The entry also makes sure that there is something to remove.
  storage.entries.set('vorn.lastNotificationSeq.dev.ada', '3');
  state().resetNotificationsRuntime();
  await clock.advanceAsync(0);
  expect(storage.entries.size).toBe(0);
});
