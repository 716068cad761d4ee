/*
 * Runs the composer's state through a real app store, made anew for each test, and ends the
 * session afterwards. The tests cover contents by key, upload progress, reasoning choices, edits
 * of queued messages and the cancelling of a prompt. Where a thread's data matters, a session is
 * started and its store filled directly.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StoreApi } from 'zustand/vanilla';
import { type AppState, createAppStore } from '../app-state';
import { bindAppStore } from '../bound-app-store';
import { endSession, startSession } from '../session/running-session';
import type { AttachedImage } from './composer-file';
import { EMPTY_FILES } from './composer-slice';

/**
 * Hides the browser's global of the same name in this module; here it is the store of one app
 * window.
 */
let window: StoreApi<AppState>;
const app = () => window.getState();

beforeEach(() => {
  window = createAppStore();
});
afterEach(endSession);

const image: AttachedImage = {
  id: 'i1',
  kind: 'image',
  name: 'map.png',
  mimeType: 'image/png',
  bytes: 3,
  previewUrl: 'blob:a',
  status: 'uploading',
};
const ref = { blob_id: 'b1', name: 'map.png', mime_type: 'image/png', byte_size: 3 };

test('each composer has its own contents, and an empty one leaves nothing behind', () => {
  app().setInputDraft('home', 'Dear');
  app().addTextAttachment('home', 'long text');
  app().setPendingModelId('home', null);
  expect([app().inputDraft('thread:t1'), app().attachedFiles('thread:t1')]).toEqual(['', EMPTY_FILES]);

  app().setInputDraft('home', '');
  // Each removal puts a new list into the state, so the loop goes on safely over the one that it
  // began with.
  for (const { id } of app().attachedFiles('home')) app().removeAttachedFile('home', id);
  app().addAttachment('home', image);
  app().removeAttachedFile('home', 'i1');
  expect(app()).toMatchObject({ inputDrafts: {}, attachedFilesBySlot: {} });
  // toMatchObject tolerates extra keys in nested objects too, so a leftover key with an empty list
  // would pass above. Listing the keys rules that out.
  expect(Object.keys(app().attachedFilesBySlot)).toEqual([]);
});

test('an image tells how far its upload is, and an upload whose image is gone changes nothing', () => {
  app().addAttachment('home', image);
  app().setImageUploadStatus('home', 'i1', { status: 'failed', error: 'too large' });
  // Goes straight from failed to uploaded. The error must be gone, and the undefined preview must
  // leave 'blob:a' in place.
  app().setImageUploadStatus('home', 'i1', { status: 'uploaded', ref, previewUrl: undefined });
  expect(app().attachedFiles('home')).toEqual([{ ...image, status: 'uploaded', ref }]);
  app().setImageUploadStatus('home', 'i1', { status: 'uploaded', ref, previewUrl: 'blob:b' });
  expect(app().attachedFiles('home')).toEqual([{ ...image, status: 'uploaded', ref, previewUrl: 'blob:b' }]);

  const before = app();
  // First an unknown image in a known composer, then a known image id in a composer without files.
  // toBe demands the very same state object, not just an equal one.
  app().setImageUploadStatus('home', 'i2', { status: 'uploading' });
  app().setImageUploadStatus('thread:t1', 'i1', { status: 'uploading' });
  expect(app()).toBe(before);
});

test('a thread reasons as chosen in its composer, else as it did last; new threads share one choice', () => {
  const reasoningByModel = { m1: { enableThinking: true, reasoningEffort: 'low', reasoningPro: true } };
  startSession().store.setState({ threads: [{ ...testThread(1, 0), reasoningByModel }] });
  window.setState({ currentThreadId: idOf(2) }); // composers of other threads stay mounted
  const reasoning = (key: string, modelId: string | null) => [
    app().enableThinking(key, modelId),
    app().reasoningEffort(key, modelId),
    app().reasoningPro(key, modelId),
  ];
  const thread = `thread:${idOf(1)}`;
  expect(reasoning(thread, 'm1')).toEqual([true, 'low', true]);
  // What the thread did last counts per model: neither another model nor a missing one takes over
  // the values of m1.
  for (const modelId of ['m2', null]) expect(reasoning(thread, modelId)).toEqual([false, undefined, false]);
  app().setEnableThinking(thread, 'm1', false);
  app().setReasoningEffort(thread, 'm1', 'high');
  expect(reasoning(thread, 'm1')).toEqual([false, 'high', true]);
  // Undefined withdraws the choice, so the effort falls back from 'high' to the thread's 'low'.
  // The thinking switched off above stays off, as each setting is kept for itself.
  app().setReasoningEffort(thread, 'm1', undefined);
  expect(reasoning(thread, 'm1')).toEqual([false, 'low', true]);

  // Chosen under 'home' and read under 'newThread:tab': both keys lead to the same choice for a
  // model.
  app().setReasoningPro('home', 'm1', true);
  expect(reasoning('newThread:tab', 'm1')).toEqual([false, undefined, true]);
});

test('the user learns when the queued message that they edit is gone', () => {
  const edit = { id: 'q1', text: 'Go', fileIds: [] };
  app().beginQueuedEdit('t1', edit, { text: 'Go', files: [] });
  // The release of another queued message, q2, must not end the edit of q1.
  app().releaseQueuedRow('t1', 'q2', 'removed');
  expect(app().editingQueuedId('t1')).toBe('q1');
  app().releaseQueuedRow('t1', 'q1', 'promoted');
  expect([app().editingQueuedId('t1'), app().lostQueuedEdit('t1')]).toEqual([null, { edit, reason: 'promoted' }]);
  // Beginning a new edit clears the notice about the lost one.
  app().beginQueuedEdit('t1', edit, { text: 'Go', files: [] });
  expect(app().lostQueuedEdit('t1')).toBeNull();
});

test('cancelling the prompt in view stops its agent, and the composer has the focus at once', async () => {
  bindAppStore(window);
  const { store } = startSession();
  const cancelThread = vi.fn(async () => true);
  const prompt = { kind: 'tool_approval', threadId: 't1', promptId: 'p1', tools: [] } as const;
  store.setState({ cancelThread, pendingPromptsByThread: new Map([['t1', { ...prompt, tools: [] }]]) });
  // No thread is in view yet, so the waiting prompt of t1 must not be cancelled.
  await app().cancelPrompt();
  expect(cancelThread).not.toHaveBeenCalled();

  window.setState({ currentThreadId: 't1' });
  // Not awaited on purpose: the prompt must be gone and the focus requested before the call
  // settles. The counter starts at 0 in a new store, so one request makes it 1.
  const cancelled = app().cancelPrompt();
  expect(store.getState().pendingPromptsByThread.size).toBe(0);
  expect(app().chatComposerFocusGeneration).toBe(1);
  await cancelled;
  expect(cancelThread).toHaveBeenCalledWith('t1');
});
