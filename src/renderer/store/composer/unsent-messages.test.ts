/*
 * Drives the composer through a test window and reads back which texts `selectUnsentMessages` and
 * `selectUnsentAnswers` report. The first test sets drafts and a failed message directly in the
 * state. The others start real saves against a gateway whose replies the test holds back, so that
 * a text can be seen while it is on its way. Those pass the shared `useStore` to the window.
 */
import { awaitedAnswer } from '@vorn/client-core/sending/test-sending';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { TodoItemSchema } from '@vorn/gateway-api/briefing';
import { afterEach, expect, test, vi } from 'vitest';
import { collectStoreSnapshot, uploadBugReport } from '../../bug-reports/report-contents';
import { startTodoThread } from '../../screens/home/tasks/start-todo-thread';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { sendWritten } from './sent-messages';
import { selectUnsentAnswers, selectUnsentMessages } from './unsent-messages';

// Vitest hoists this above the imports, so modules that load the check get a stub that finds no
// secret in any text.
vi.mock('./secrets/contains-secret', () => ({ containsSecret: async () => false }));
// The tests that pass `useStore` work on one module-level store, and the last ones leave a save
// pending for good, so the state is put back after each test.
afterEach(() => useStore.setState(useStore.getInitialState()));

/**
 * The key is spelled out rather than built with `makeComposerKey`, so the comparisons below also
 * pin its format.
 */
const [threadId, slot] = [idOf(1), `thread:${idOf(1)}`];

test('drafts count unless they are blank or stored already, as do failed messages that wait for their place', () => {
  const { app, setApp } = openTestWindow();
  app().setInputDraft('home', ' \n');
  app().setInputDraft('newThread:tab', 'Dear Grace');
  app().addTextAttachment(slot, 'A long text');
  const edit = { id: 'queued', text: 'Later', fileIds: [] };
  const written = { text: 'Later', files: [] };
  app().beginQueuedEdit(idOf(2), edit, written);
  const failed = { id: 'failed', threadId: idOf(2), slot: `thread:${idOf(2)}`, text: 'Now', files: [] };
  setApp({ sentMessages: [{ ...failed, state: 'waiting' }] });
  // Home's draft is only blanks, and the queued edit still has its stored text "Later", so neither
  // is listed. The attachment counts despite its empty text. Drafts come first, then the waiting
  // message.
  expect(selectUnsentMessages(app())).toEqual([
    { slot: 'newThread:tab', threadId: null, text: 'Dear Grace', isOnItsWay: false },
    { slot, threadId, text: '', isOnItsWay: false },
    { slot: `thread:${idOf(2)}`, threadId: idOf(2), text: 'Now', isOnItsWay: false },
  ]);
});

test('a message and an answer hold the window, and are named, until the gateway has them', async () => {
  const answers = [awaitedAnswer(), awaitedAnswer()];
  const { app, domain, setDomain } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1)],
    // Each POST takes the next held answer, and other requests are answered at once.
    answer: ({ method }) => (method === 'POST' ? answers.shift()?.promise : {}),
  });
  // Taken now, because `shift` removes the answers from the array as the requests arrive.
  const [toMessage, toAnswer] = answers;
  setDomain({ notificationConnected: true, threadFeedConnected: new Map([[threadId, true]]) });
  domain().surfaceAskUserPrompt(threadId, {
    prompt_id: 'prompt',
    tool_use_id: 'tool',
    content: { questions: [{ question: 'Where?', header: null, freetext: true, options: null, multi_select: false }] },
  });
  domain().draftPromptAnswer(threadId, 'In Par');
  expect(selectUnsentAnswers(domain())).toEqual([{ slot, threadId, text: 'In Par', isOnItsWay: false }]);
  app().setInputDraft('home', 'Fix the build');
  const isSent = sendWritten({ slot: 'home', threadId: null });
  const isAnswered = domain().respondToAskUser(threadId, 'In Paris');
  const answered = { slot, threadId, text: 'In Paris', isOnItsWay: true };
  // Nothing is awaited since the two calls, so both must be recorded as on their way
  // synchronously.
  expect(selectUnsentMessages(app())).toEqual([
    { slot: 'home', threadId: null, text: 'Fix the build', isOnItsWay: true },
    answered,
  ]);
  toAnswer?.resolve({});
  toMessage?.resolve({});
  await Promise.all([isSent, isAnswered]);
  await vi.waitFor(() => expect(selectUnsentMessages(app())).toEqual([]));
});

/**
 * The result is ignored, since an act may return a promise that never settles.
 */
type Act = (window: ReturnType<typeof openTestWindow>) => unknown;

test.each<[string, Act]>([
  [
    'a project',
    ({ domain }) =>
      domain()
        .createProject({ name: 'Dear Grace', devices: [] })
        .catch(() => null),
  ],
  ['a task', ({ domain }) => domain().addTodo('Dear Grace')],
  [
    'a thread about a task',
    () =>
      startTodoThread(
        TodoItemSchema.parse({ id: 'todo', text: 'Dear Grace', source: 'user', bucket: 'active', pinned: false }),
        '',
      ),
  ],
  [
    'a report',
    ({ app }) =>
      uploadBugReport({ note: 'Dear Grace', snapshot: collectStoreSnapshot(app()), includeScreenshot: false }),
  ],
])('%s that is on its way holds the window, and is named', async (_, act) => {
  const waiting = new Promise<never>(() => {});
  vi.stubGlobal('desktopBridge', { uploadBugReport: () => waiting });
  vi.stubGlobal('navigator', { onLine: true });
  const window = openTestWindow({ store: useStore, threads: [testThread(1, 1)], answer: () => waiting });
  window.setDomain({ briefing: { lede: '', todos: [], citations: [] } });
  act(window);
  // An array in `toMatchObject` must match in length, so exactly one text is reported. Its slot
  // and thread are left open because they differ between the cases.
  await vi.waitFor(() =>
    expect(selectUnsentMessages(window.app())).toMatchObject([{ text: 'Dear Grace', isOnItsWay: true }]),
  );
});
