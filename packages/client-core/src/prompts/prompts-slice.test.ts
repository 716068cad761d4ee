import type { IncomingAsk } from '@vorn/gateway-api/asks';
import { ErrorCode, HttpError } from '@vorn/gateway-api/http-error';
import type { ThreadStatus, VThread } from '@vorn/gateway-api/thread';
import type { PromptQuestion } from '@vorn/gateway-api/thread-event-prompts';
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { idOf } from '../threads/test-threads';
import { type AskUserPrompt, textsIn } from './pending-prompt';

const thread = 'thread';

function createPrompts() {
  let succeed = () => {};
  let reject = (_: HttpError) => {};
  const reply = new Promise<unknown>((resolve, fail) => {
    succeed = () => resolve({});
    reject = fail;
  });
  const { store, calls, events } = createTestStore({ answer: () => reply });
  log(store, null);
  return {
    store,
    calls,
    events,
    actions: store.getState(),
    succeed,
    fail: (code: string = 'INTERNAL') => reject(new HttpError(400, { code, message: '', retryable: false }, null)),
    prompt: () => store.getState().pendingPromptsByThread.get(thread),
    ask: () => store.getState().outgoingAskByThread.get(thread),
    hear: (status: ThreadStatus) => store.setState({ threads: [{ id: thread, status } as VThread] }),
  };
}

const approval = (prompt_id: string) => ({ prompt_id, tools: [{ tool_use_id: 'call', name: 'bash', args: {} }] });
const inRecord = (prompt_id: string) => ({ kind: 'tool_approval', prompt_id, payload: approval(prompt_id) }) as const;

const question = (text: string, ...options: string[]): PromptQuestion => ({
  question: text,
  header: null,
  freetext: true,
  options: options.length > 0 ? options.map((label) => ({ label, description: null })) : null,
  multi_select: false,
});
const questions = (prompt_id: string, ...asked: PromptQuestion[]) => ({
  prompt_id,
  tool_use_id: 'ask',
  content: { questions: asked },
  addressee: null,
});
const p1 = idOf(1);
/** Makes the thread's log tell of these answers, if any, once it is read. */
const log = ({ setState, getState }: ReturnType<typeof createTestStore>['store'], answers: string[] | null) =>
  setState({
    async readThreadLog() {
      if (answers) getState().resolvePendingPrompt(thread, p1, answers);
      return true;
    },
  });
const toAda = { ...questions('to ada', question('May I?')), addressee: 'person:ada' };

test('an answered prompt goes at once and stays away, whatever an older record says', async () => {
  const { actions, calls, events, succeed, prompt } = createPrompts();
  actions.surfaceToolApprovalPrompt(thread, approval('p1'));
  const answered = actions.respondToToolApproval(thread, 'deny', { cancel: true });
  expect(prompt()).toBeUndefined();
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  expect(prompt()).toBeUndefined();
  succeed();
  await answered;
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  expect(prompt()).toBeUndefined();
  expect(calls).toEqual([
    {
      method: 'POST',
      path: '/api/tasks/thread/prompts',
      body: { prompt_id: 'p1', response: { action: 'deny' }, cancel: true },
    },
  ]);
  expect(events).toEqual([{ name: 'promptAnswered', threadId: thread, askUser: null }]);
});

test('a failed answer brings the prompt back, which can then be answered again', async () => {
  const { actions, events, fail, prompt } = createPrompts();
  actions.surfaceToolApprovalPrompt(thread, approval('p1'));
  const before = prompt();
  const answered = actions.respondToToolApproval(thread, 'allow');
  fail();
  await answered;
  expect(prompt()).toBe(before);
  expect(events.slice(1)).toMatchObject([
    { name: 'promptRestored', askUserToolUseId: null },
    { name: 'opFailed', op: 'respondToToolApproval', message: 'Failed to submit response' },
  ]);
  actions.dropThreadPrompt(thread);
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  expect(prompt()).toEqual(before);
});

test.each<[string, (actions: ReturnType<typeof createPrompts>['actions']) => void, string?]>([
  ['the gateway has an answer already', () => {}, ErrorCode.PromptAlreadyAnswered],
  ['the prompt was resolved', ({ resolvePendingPrompt }) => resolvePendingPrompt(thread, 'p1')],
  ['the thread ended', ({ dropThreadPrompt }) => dropThreadPrompt(thread)],
  ['a newer prompt came', ({ surfaceToolApprovalPrompt }) => surfaceToolApprovalPrompt(thread, approval('p2'))],
])('a failed answer changes nothing when %s', async (_, meanwhile, code) => {
  const { actions, events, fail, prompt } = createPrompts();
  actions.surfaceToolApprovalPrompt(thread, approval('p1'));
  const answered = actions.respondToToolApproval(thread, 'allow');
  meanwhile(actions);
  const after = prompt();
  fail(code);
  await answered;
  expect(prompt()).toBe(after);
  expect(events.map(({ name }) => name)).toEqual(['promptAnswered']);
});

test("a thread's record brings up a prompt only when the thread shows none and has not ended", () => {
  const { actions, prompt, hear } = createPrompts();
  hear('cancelled');
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  expect(prompt()).toBeUndefined();
  hear('suspended');
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  actions.surfacePendingPrompt(thread, inRecord('p2'));
  expect(prompt()).toMatchObject({ promptId: 'p1' });
});

test('questions are answered one after another, back and forth', async () => {
  const { actions, calls, events, prompt, succeed } = createPrompts();
  const asked = questions('p1', question('Which?', 'Red', 'Blue'), question('Why?'), question('When?'));
  const stand = () => {
    const shown = prompt();
    return shown?.kind === 'ask_user' && [shown.currentQuestionIndex, ...shown.answers];
  };
  actions.surfaceAskUserPrompt(thread, asked);
  await actions.respondToAskUser(thread, 'Red');
  await actions.goForwardPromptQuestion(thread, ' because ');
  expect(stand()).toEqual([2, 'Red', 'because', null]);
  actions.surfaceAskUserPrompt(thread, asked);
  await actions.goForwardPromptQuestion(thread, ' ');
  expect(stand()).toEqual([2, 'Red', 'because', null]);

  await actions.goBackPromptQuestion(thread, 'now');
  await actions.goBackPromptQuestion(thread, '');
  await actions.goBackPromptQuestion(thread, '');
  expect(stand()).toEqual([0, 'Red', null, 'now']);
  await actions.goForwardPromptQuestion(thread, '');
  await actions.goForwardPromptQuestion(thread);
  expect(stand()).toEqual([2, 'Red', null, 'now']);
  expect(calls).toEqual([]);

  succeed();
  await actions.goForwardPromptQuestion(thread);
  const answers = ['Red', null, 'now'];
  expect(calls).toMatchObject([{ body: { prompt_id: 'p1', response: { answers }, cancel: false } }]);
  expect(events).toMatchObject([{ name: 'promptAnswered', askUser: { toolUseId: 'ask', answers } }]);
});

/** Shows a prompt with two questions. The first is answered by an option, and the second is current. */
async function askTwice(actions: ReturnType<typeof createPrompts>['actions']) {
  actions.surfaceAskUserPrompt(thread, questions(p1, question('Which?', 'Red', 'Blue'), question('Why?')));
  await actions.respondToAskUser(thread, 'Red');
}

test('an answer that could not be sent is in its question again', async () => {
  const { actions, fail, prompt } = createPrompts();
  await askTwice(actions);
  actions.draftPromptAnswer(thread, 'Because ');
  const answered = actions.respondToAskUser(thread, 'Because');
  fail();
  await answered;
  expect(prompt()).toMatchObject({ currentQuestionIndex: 1, answers: ['Red', 'Because'], draft: null });
});

test.each([
  { name: 'taken', isOpen: false },
  { name: 'lost', isOpen: true },
])('an answer whose request got no reply was $name: is its question there again? $isOpen', async ({ isOpen }) => {
  const { store, events } = createTestStore({
    answer() {
      throw new TypeError('Failed to fetch');
    },
  });
  log(store, isOpen ? null : ['Ada']);
  const { surfaceAskUserPrompt, respondToAskUser, resolvePendingPrompt } = store.getState();
  surfaceAskUserPrompt(thread, questions(p1, question('Name?')));
  await respondToAskUser(thread, 'Ada');
  expect(store.getState().pendingPromptsByThread.has(thread)).toBe(isOpen);
  resolvePendingPrompt(thread, p1, ['Ada']);
  expect(events.filter(({ name }) => name === 'answerLeftOver')).toEqual([]);
});

test('what was written in a prompt that another window answers is given back, and no option that was chosen', async () => {
  const { actions, events } = createPrompts();
  await askTwice(actions);
  actions.draftPromptAnswer(thread, 'Beca');
  actions.resolvePendingPrompt(thread, p1);
  actions.resolvePendingPrompt(thread, p1);
  expect(events).toEqual([{ name: 'answerLeftOver', threadId: thread, text: 'Beca' }]);
});

test.each([
  { first: "another window's answer", answers: ['Blue', 'So'], text: 'Because' },
  { first: 'the same answer, whose reply was lost', answers: ['Red', 'Because'], text: null },
])('an answer comes after $first', async ({ answers, text }) => {
  for (const isHeardFirst of [true, false]) {
    const { store, actions, events, fail, prompt } = createPrompts();
    log(store, answers);
    await askTwice(actions);
    const isDone = actions.respondToAskUser(thread, 'Because');
    if (isHeardFirst) actions.resolvePendingPrompt(thread, p1, answers);
    fail(ErrorCode.PromptAlreadyAnswered);
    await isDone;
    expect(prompt()).toBeUndefined();
    expect(events.slice(1)).toEqual(text ? [{ name: 'answerLeftOver', threadId: thread, text }] : []);
  }
});

test('a prompt whose thread the gateway does not cancel is back with what was written there', async () => {
  const { actions, events, fail, prompt } = createPrompts();
  await askTwice(actions);
  actions.draftPromptAnswer(thread, 'Beca');
  const before = prompt();
  const abandoned = actions.abandonPrompt(thread);
  expect(prompt()).toBeUndefined();
  fail();
  await abandoned;
  expect(prompt()).toBe(before);
  expect(events.map(({ name }) => name)).toEqual(['answerLeftOver', 'opFailed', 'promptRestored']);
});

test('a prompt stays gone once its thread is cancelled', async () => {
  const { actions, succeed, prompt } = createPrompts();
  actions.surfaceToolApprovalPrompt(thread, approval('p1'));
  const abandoned = actions.abandonPrompt(thread);
  succeed();
  await abandoned;
  actions.surfacePendingPrompt(thread, inRecord('p1'));
  expect(prompt()).toBeUndefined();
});

const incoming = (promptId: string): IncomingAsk => ({
  promptId,
  threadId: thread,
  toolUseId: 'ask',
  askerLabel: 'Ada',
  questions: [question('Why?')],
  requestedAt: '2026-01-01T00:00:00.000Z',
  delegateThreadId: null,
});

test('each question of another person keeps what is written there, also of two from one thread', () => {
  const { actions, store, events } = createPrompts();
  for (const id of ['p1', 'p2', 'p1', 'p2']) {
    actions.surfaceIncomingAsk(incoming(id));
    const draft = (store.getState().pendingPromptsByThread.get(id) as AskUserPrompt).draft ?? '';
    actions.draftPromptAnswer(id, `${draft}${id}`);
  }
  expect([...store.getState().pendingPromptsByThread.values()]).toMatchObject([{ draft: 'p1p1' }, { draft: 'p2p2' }]);
  expect(events).toEqual([]);
});

test.each([
  { meanwhile: 'nothing', code: undefined, returns: true },
  { meanwhile: 'another answer', code: ErrorCode.PromptAlreadyAnswered, returns: false },
  { meanwhile: 'another answer that was heard of', code: ErrorCode.PromptAlreadyAnswered, returns: false },
  { meanwhile: 'a withdrawal that was heard of', code: 'PROMPT_NOT_FOUND', returns: false },
])('an answer to another person fails after $meanwhile', async ({ meanwhile, code, returns }) => {
  const { actions, store, events, calls, fail } = createPrompts();
  const ask = incoming('p1');
  store.setState({ incomingAsks: [ask] });
  actions.surfaceIncomingAsk(ask);
  const answered = actions.respondToAskUser('p1', 'So');
  expect(calls).toMatchObject([{ path: '/api/tasks/thread/prompts' }]);
  expect(store.getState().incomingAsks).toEqual([]);
  if (meanwhile.endsWith('heard of')) actions.resolvePendingPrompt('', 'p1');
  fail(code);
  await answered;
  expect(store.getState().incomingAsks).toEqual(returns ? [ask] : []);
  expect(store.getState().pendingPromptsByThread.has('p1')).toBe(returns);
  const unwanted = { name: 'answerLeftOver', threadId: 'p1', text: 'So', asker: 'Ada' };
  expect(events.slice(1)).toMatchObject(returns ? [{ name: 'promptRestored' }, { name: 'opFailed' }] : [unwanted]);
});

test.each([
  { first: 'was settled', isOpen: false },
  { first: 'is still open', isOpen: true },
])("an answer that got no reply is not lost when another person's question $first", async ({ isOpen }) => {
  const wire = { prompt_id: p1, task_id: idOf(2), tool_use_id: 'ask', asker_label: 'Ada', requested_at: '2026-01-01' };
  const { store, events } = createTestStore({
    answer({ method, path }) {
      if (method === 'POST') throw new TypeError('Failed to fetch');
      const isListed = isOpen && path.endsWith('limit=100'); // a shorter list may lack it
      return { asks: isListed ? [{ ...wire, content: { questions: [question('Why?')] } }] : [] };
    },
  });
  const { surfaceIncomingAsk, respondToAskUser } = store.getState();
  surfaceIncomingAsk(incoming(p1));
  await respondToAskUser(p1, 'So');
  expect(textsIn(store.getState().pendingPromptsByThread.get(p1))).toBe(isOpen ? 'So' : '');
  expect(events.flatMap((event) => (event.name === 'answerLeftOver' ? event : []))).toMatchObject(
    isOpen ? [] : [{ text: 'So', asker: 'Ada' }],
  );
});

const service = {
  tool_use_id: 'call',
  kind: 'catalog',
  slug: 'ci',
  display_name: 'CI',
  auth_mode: 'oauth',
  url: null,
} as const;

test('an integration is connected in two steps', async () => {
  const { actions, calls, prompt, succeed } = createPrompts();
  actions.surfaceConnectIntegrationPrompt(thread, { prompt_id: 'p1', content: service });
  actions.markConnectIntegrationConnecting(thread);
  expect(prompt()).toMatchObject({ kind: 'integration_connect', connecting: true });
  succeed();
  await actions.respondToToolApproval(thread, 'allow');
  await actions.respondToConnectIntegration(thread, 'connected');
  expect(calls).toMatchObject([{ body: { response: { status: 'connected' }, cancel: false } }]);
});

test.each([
  { status: 'connected', connecting: false },
  { status: 'cancelled', connecting: true },
] as const)('after "$status" has failed, a sign-in is awaited: $connecting', async ({ status, connecting }) => {
  const { actions, prompt, fail } = createPrompts();
  actions.surfaceConnectIntegrationPrompt(thread, { prompt_id: 'p1', content: service });
  actions.markConnectIntegrationConnecting(thread);
  const answered = actions.respondToConnectIntegration(thread, status);
  fail();
  await answered;
  expect(prompt()).toMatchObject({ connecting });
});

test('a question to another person can be withdrawn', async () => {
  const { actions, calls, ask, prompt, succeed } = createPrompts();
  const record = { kind: 'ask_user', prompt_id: 'to ada', payload: toAda } as const;
  actions.surfacePendingPrompt(thread, record);
  expect([ask()?.addressee, prompt()]).toEqual(['ada', undefined]);
  const withdrawn = actions.withdrawAsk(thread);
  actions.surfacePendingPrompt(thread, record);
  expect(ask()).toBeUndefined();
  succeed();
  await withdrawn;
  actions.surfacePendingPrompt(thread, record);
  expect(ask()).toBeUndefined();
  expect(calls).toEqual([{ method: 'POST', path: '/api/tasks/thread/prompts/to%20ada/withdraw' }]);
});

test.each([
  { meanwhile: 'nothing', code: undefined, stays: true },
  { meanwhile: 'an answer that the gateway knows of', code: ErrorCode.PromptAlreadyAnswered, stays: false },
  { meanwhile: 'an answer that was heard of', code: undefined, stays: false },
])('a withdrawal fails after $meanwhile', async ({ meanwhile, code, stays }) => {
  const { actions, events, ask, fail } = createPrompts();
  actions.surfaceOutgoingAsk(thread, toAda);
  const withdrawn = actions.withdrawAsk(thread);
  if (meanwhile.endsWith('heard of')) actions.resolvePendingPrompt(thread, 'to ada');
  fail(code);
  await withdrawn;
  expect([ask() !== undefined, events.map(({ name }) => name)]).toEqual([stays, stays ? ['opFailed'] : []]);
});

test('a thread that ends without a prompt wakes nobody', () => {
  const { store } = createTestStore();
  const before = store.getState();
  before.dropThreadPrompt('thread');
  before.resolvePendingPrompt('thread', 'prompt');
  expect(store.getState()).toBe(before);
});
