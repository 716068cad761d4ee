import { awaitedAnswer, queuedMessage, refusal } from '@vorn/client-core/sending/test-sending';
import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { AppState } from '../app-state';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { cancelEditingQueued, removeQueued, startEditingQueued, useQueuedEdits } from './queued-edits';
import { containsSecret } from './secrets/contains-secret';
import { sendWritten } from './sent-messages';

vi.mock('./secrets/contains-secret', () => ({ containsSecret: vi.fn(async () => false) }));

const threadId = idOf(1);
const slot = `thread:${threadId}`;
const row = queuedMessage('Go', 1, { updated_at: '2026-03-01T10:00:00.000Z' });
const later = { updated_at: '2026-03-01T10:00:01.000Z' };

// Each refusal is logged.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(async () => {
  await cleanup();
  useStore.setState(useStore.getInitialState());
  vi.restoreAllMocks();
});

function Thread({ isActive = true }) {
  useQueuedEdits(threadId, slot, isActive);
  return null;
}

/** A window with a thread in view in which one message waits, at a gateway that does as it is told. */
async function openQueue({
  locked = false,
  isInView = true,
  carries = {},
  answer = (_: GatewayCall): unknown => undefined,
} = {}) {
  let atGateway = { ...row, ...carries, locked };
  const window = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1)],
    answer(call) {
      if (call.method !== 'PATCH') return answer(call) ?? {};
      const { prompt = atGateway.text, lock = atGateway.locked } = call.body as { prompt?: string; lock?: boolean };
      const told = answer(call);
      atGateway = { ...atGateway, ...later, text: prompt, locked: lock };
      return told ?? atGateway;
    },
  });
  window.setDomain({ notificationConnected: true, threadFeedConnected: new Map([[threadId, true]]) });
  window.domain().bootstrapQueue(threadId, [atGateway]);
  const { rerender } = await render(<Thread isActive={isInView} />);
  return {
    ...window,
    show: () => rerender(<Thread />),
    changes: () => window.calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body),
    edit: () => startEditingQueued(threadId, slot, row),
    write: (text: string) => window.app().setInputDraft(slot, text),
    /** The queued message that is being edited, or null, and what stands in the composer. */
    composer: () => [window.app().editingQueuedId(threadId), window.app().inputDraft(slot)],
  };
}

/** Another window of the application begins to edit the message. Returns a function that closes it. */
async function editElsewhere() {
  const closed = awaitedAnswer();
  await new Promise((begun) => {
    void navigator.locks.request(`queued message ${row.id}`, () => {
      begun(null);
      return closed.promise;
    });
  });
  return () => closed.resolve(null);
}

const aMoment = () => new Promise((passed) => setTimeout(passed, 300));

test('a message that the agent takes as it is saved is not offered again', async () => {
  const saved = awaitedAnswer();
  const { app, domain, edit, write, composer, changes } = await openQueue({
    answer: ({ body }) => ((body as { prompt?: string }).prompt ? saved.promise : undefined),
  });
  await edit();
  write('Go now');
  const isSaved = sendWritten({ slot, threadId });
  await expect.poll(changes).toHaveLength(2);
  domain().pruneQueuedOnPromotion(threadId, row.id);
  saved.resolve({ ...row, ...later, text: 'Go now' });
  await isSaved;
  await aMoment();
  expect(composer()).toEqual([null, '']);
  expect(app().toasts).toEqual([]);
});

test('an edit that could not be saved stays, and is a new message once the queued one is gone', async () => {
  const { app, domain, edit, write, composer } = await openQueue({
    answer({ body }) {
      if ((body as { prompt?: string }).prompt) throw refusal(403);
    },
  });
  await edit();
  write('Go now');
  expect(await sendWritten({ slot, threadId })).toBe(false);
  expect(composer()).toEqual([row.id, 'Go now']);
  const isSaved = sendWritten({ slot, threadId });
  domain().ingestQueuedRemoval(threadId, row.id);
  await isSaved;
  await expect.poll(composer).toEqual([null, 'Go now']);
  await expect.poll(() => app().toasts.at(-1)?.title).toBe('The message you were editing was removed');
});

test('a message that the user removes takes its unsaved edit along', async () => {
  const { app, edit, write, composer } = await openQueue({
    answer({ body }) {
      if (Object(body).prompt) throw refusal(403);
    },
  });
  await edit();
  write('Go now');
  await sendWritten({ slot, threadId });
  await removeQueued(threadId, slot, row.id);
  await aMoment();
  expect(composer()).toEqual([null, '']);
  expect(app().lostQueuedEdit(threadId)).toBeNull();
});

test('a refused lock is asked for once', async () => {
  const { changes, edit, composer } = await openQueue({
    async answer({ method }) {
      if (method !== 'PATCH') return {};
      await new Promise((passed) => setTimeout(passed, 20));
      throw refusal(403);
    },
  });
  await edit();
  await aMoment();
  expect(changes()).toEqual([{ lock: true }]);
  expect(composer()).toEqual([null, '']);
});

test('a window takes up the edit that another has left behind, and none that it is at', async () => {
  const close = await editElsewhere();
  const { app, edit, composer, changes } = await openQueue({ locked: true });
  await edit();
  await aMoment();
  expect([composer(), changes()]).toEqual([[null, ''], []]);
  expect(app().toasts).toMatchObject([{ title: "Couldn't take that message for editing" }]);
  close();
  await expect.poll(composer).toEqual([row.id, 'Go']);
});

test('a thread out of view takes up nothing until the user comes', async () => {
  const { show, composer } = await openQueue({ locked: true, isInView: false });
  await aMoment();
  expect(composer()).toEqual([null, '']);
  await show();
  await expect.poll(composer).toEqual([row.id, 'Go']);
});

test('what another window has just saved is not taken up', async () => {
  const close = await editElsewhere();
  const { composer, domain } = await openQueue({ locked: true });
  const seen = new Set<string>();
  onTestFinished(useStore.subscribe(() => seen.add(composer().join())));
  close();
  setTimeout(() => domain().ingestQueuedMessage(threadId, { ...row, ...later, text: 'Go now' }), 50);
  await aMoment();
  await aMoment();
  expect([...seen]).toEqual([]);
});

test('other windows are kept from a message until the gateway has it back', async () => {
  const unlocked = awaitedAnswer();
  const { edit } = await openQueue({
    answer: ({ body }) => ((body as { lock?: boolean }).lock === false ? unlocked.promise : undefined),
  });
  await edit();
  const cancelled = cancelEditingQueued(threadId, slot);
  const isHeld = async () => (await navigator.locks.query()).held?.some(({ name }) => name?.endsWith(row.id));
  await aMoment();
  expect(await isHeld()).toBe(true);
  unlocked.resolve({ ...row, ...later });
  await cancelled;
  await expect.poll(isHeld).toBe(false);
});

test('a message that could not be removed while it was being edited goes to the agent', async () => {
  const { edit, changes } = await openQueue({
    answer({ method }) {
      if (method === 'DELETE') throw refusal(403);
    },
  });
  await edit();
  await removeQueued(threadId, slot, row.id);
  expect(changes()).toEqual([{ lock: true }, { lock: false }]);
});

const image = (name: string) => ({
  kind: 'blob',
  blob_id: queuedMessage(name, 0).id,
  name,
  mime_type: 'image/png',
  byte_size: 3,
  url: '',
});
const inline = { kind: 'inline', source: { media_type: 'image/png', data: '' } };

test.each([
  ['an edit of the text leaves the files as they are', () => {}, undefined],
  [
    'a removed file is not named any more',
    ({ attachedFiles, removeAttachedFile }: AppState) => removeAttachedFile(slot, attachedFiles(slot)[0]?.id ?? ''),
    [{ kind: 'blob', name: 'map.png', blob_id: image('map.png').blob_id }],
  ],
  [
    'with a new file, all are named',
    ({ addTextAttachment }: AppState) => addTextAttachment(slot, 'More notes'),
    [{ text: 'Long notes' }, { name: 'map.png' }, { text: 'More notes' }],
  ],
])('%s', async (_, change, files) => {
  const { app, edit, write, changes } = await openQueue({
    carries: { attachments: [{ name: 'paste-1', text: 'Long notes' }], images: [image('map.png'), inline] },
  });
  vi.stubGlobal('fetch', async () => new Response('png'));
  onTestFinished(() => void vi.unstubAllGlobals());
  await edit();
  expect(app().attachedFiles(slot)).toMatchObject([{ text: 'Long notes' }, { name: 'map.png', status: 'uploaded' }]);
  await expect
    .poll(() => app().attachedFiles(slot))
    .toMatchObject([{}, { previewUrl: expect.stringMatching(/^blob:/) }]);
  write('Go now');
  change(app());
  expect(await sendWritten({ slot, threadId })).toBe(true);
  const saved = changes().at(-1);
  expect(saved).toMatchObject({ prompt: 'Go now', lock: false, ...(files && { files }) });
  expect(Object.keys(Object(saved)).includes('files')).toBe(files !== undefined);
});

test('an edit that is cancelled right after Enter is neither saved nor sent, and keeps nobody from writing on', async () => {
  const { edit, write, composer, changes, calls } = await openQueue();
  const scan = awaitedAnswer();
  vi.mocked(containsSecret).mockReturnValueOnce(scan.promise as Promise<boolean>);
  await edit();
  write('Go now');
  const isSaved = sendWritten({ slot, threadId });
  await cancelEditingQueued(threadId, slot);
  write('Something new');
  expect(await sendWritten({ slot, threadId })).toBe(true);
  scan.resolve(false);
  expect(await isSaved).toBe(false);
  expect(composer()).toEqual([null, '']);
  expect(changes()).toEqual([{ lock: true }, { lock: false }]);
  expect(calls.flatMap(({ method, body }) => (method === 'POST' ? Object(body).prompt : []))).toEqual([
    'Something new',
  ]);
});

test('an edit with a secret is saved on the word of a user who has written on', async () => {
  const { edit, write, composer, changes } = await openQueue();
  vi.mocked(containsSecret).mockResolvedValueOnce(true);
  await edit();
  write('my key');
  const isSaved = sendWritten({ slot, threadId });
  write('my keyS');
  expect(await isSaved).toBe(false);
  expect(await sendWritten({ slot, threadId }, { isConfirmed: true })).toBe(true);
  expect(changes().at(-1)).toEqual({ prompt: 'my key', lock: false });
  expect(composer()).toEqual([null, 'S']);
});

test.each([true, false])('unsent text leaves before a queued message is taken up (refused: %s)', async (isRefused) => {
  const sent = awaitedAnswer();
  const { edit, write, composer } = await openQueue({
    answer: ({ method }) => (method === 'POST' ? sent.promise : undefined),
  });
  write('Something new');
  const isBegun = edit();
  await aMoment();
  expect(composer()).toEqual([null, '']);
  if (isRefused) sent.reject(refusal(403));
  else sent.resolve({});
  await isBegun;
  expect(composer()).toEqual(isRefused ? [null, 'Something new'] : [row.id, 'Go']);
});

test('who goes from one queued message to another has the first one saved, or back', async () => {
  const other = queuedMessage('Stop', 2);
  let isRefused = true;
  const { domain, edit, write, composer, changes } = await openQueue({
    answer({ body, path }) {
      const { prompt } = Object(body) as { prompt?: string };
      if (prompt && isRefused) throw refusal(403);
      if (path.endsWith(other.id)) return { ...other, ...later, locked: true };
    },
  });
  domain().ingestQueuedMessage(threadId, other);
  await edit();
  write('Go now');
  await startEditingQueued(threadId, slot, other);
  await expect.poll(composer).toEqual([row.id, 'Go now']);
  isRefused = false;
  await startEditingQueued(threadId, slot, other);
  expect(composer()).toEqual([other.id, 'Stop']);
  expect(changes().slice(-2)).toEqual([{ prompt: 'Go now', lock: false }, { lock: true }]);
});

test.each([true, false])(
  'an edit whose message was saved elsewhere ends if it is untouched: %s',
  async (isUntouched) => {
    const { app, domain, edit, write, composer } = await openQueue();
    await edit();
    if (!isUntouched) write('Go now');
    domain().ingestQueuedMessage(threadId, { ...row, text: 'Wait', updated_at: '2026-03-01T10:00:02.000Z' });
    await aMoment();
    expect(composer()).toEqual(isUntouched ? [null, ''] : [row.id, 'Go now']);
    expect(app().toasts).toEqual([]);
  },
);

test.each([
  ['Stop', ''],
  ['Stop, please', ', please'],
  ['Stop\n\nThen go', 'Then go'],
  ['Do stop', 'Do stop'],
])(
  'a message that came back leaves the composer if the gateway has it after all, unless it is changed: %j',
  async (now, left) => {
    let id = '';
    const { domain, write, composer } = await openQueue({
      answer({ path, body }) {
        if (!path.endsWith('/messages')) return;
        id = String(Object(body).client_event_id);
        throw refusal(403);
      },
    });
    write('Stop');
    expect(await sendWritten({ slot, threadId })).toBe(false);
    expect(composer()).toEqual([null, 'Stop']);
    write(now);
    domain().ingestQueuedMessage(threadId, { ...queuedMessage('Stop', 2), id });
    await aMoment();
    expect(composer()).toEqual([null, left]);
  },
);
