import { awaitedAnswer } from '@vorn/client-core/sending/test-sending';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { updateDraft } from '../files/drafts';
import { acquireSession, closeAllSessions } from '../files/editing/editor-sessions';
import { endSession } from '../session/running-session';
import { openTestWindow } from '../test-window';
import { keepTyped } from '../unsaved-texts/text-saves';
import { holdWindowFor } from './awaited-saves';
import { afterLastSaves } from './last-saves';
import { unsavedWork } from './unsaved-work';

/** Opens a window with this text in every place that can hold one, and with an open file. */
function openWindowWith(text: string) {
  const { app } = openTestWindow({ threads: [testThread(1, 1, { title: 'Ferries' })] });
  onTestFinished(closeAllSessions);
  const file = acquireSession('local:/home/ada/notes.txt', 'here', '/home/ada/notes.txt', 'as before', false);
  updateDraft('draft', { name: '', text });
  app().setInputDraft(`thread:${idOf(1)}`, text);
  app().setInputDraft('home', text);
  app().setInputDraft('newThread:of a closed tab', text);
  const known = ['as before'];
  app().setUnsavedText('projectName:gone', { text, known, state: 'declined' });
  const thread = idOf(1);
  for (const place of [
    `successConditions:${thread}:goal`,
    'newTask:',
    `threadTitle:${thread}`,
    `comment:${thread}:answer`,
  ] as const) {
    app().setUnsavedText(place, { text, known, state: 'draft' });
  }
  app().editNewProject({ name: text });
  app().editBugReport({ note: text });
  return { app, file };
}

test('nobody is asked about blanks, or about a file that was only opened', () => {
  openWindowWith(' \n');
  expect(unsavedWork()).toEqual([]);
});

test('each text is named by its beginning and its place, and leads there', () => {
  const { app, file } = openWindowWith(`Two\n\n boats ${'x'.repeat(1000)}`);
  file.edit('changed');
  app().setUnsavedText('instructions:account', { text: '', known: ['as before'], state: 'failed' });
  app().addToast({ title: 'Not understood', type: 'error', holds: 'What you dictated' });
  void holdWindowFor(new Promise(() => {}));
  expect(unsavedWork().map(({ text, place, show }) => [text.slice(0, 11), place, show !== null])).toEqual([
    ['notes.txt', '~', true],
    ['Two boats x', 'New file', true],
    ['Two boats x', 'Message in “Ferries”', true],
    ['Two boats x', 'Message for a new thread', true],
    ['Two boats x', 'Name of a project', true],
    ['Two boats x', 'Goal', true],
    ['Two boats x', 'New task', true],
    ['Two boats x', 'Title for “Ferries”', true],
    ['Two boats x', 'Comment in “Ferries”', true],
    ['', 'Instructions', true],
    ['Two boats x', 'New project', true],
    ['', 'What you dictated', false],
    ['', 'Changes that are still being saved', false],
    ['Two boats x', 'Report of an issue', true],
  ]);
});

test('a new file leads to the side panel in which it was begun, also if its thread is archived by now', async () => {
  const { app } = openTestWindow({ threads: [testThread(1, 1, { archived: true }), testThread(2, 2)] });
  app().openSidePanelTab(idOf(1), { kind: 'draft', draftId: 'draft', dir: '/code' }, 'Untitled');
  updateDraft('draft', { name: '', text: 'Two boats' });
  unsavedWork()[0]?.show?.();
  await expect.poll(() => app().currentThreadId).toBe(idOf(1));
  expect(app().sidePanelOpen).toBe(true);
});

test('nobody is asked about changes to a goal that a newer one has replaced', () => {
  const { app, domain } = openTestWindow();
  app().setUnsavedText(`objective:${idOf(1)}:goal`, { text: 'Two boats', known: ['A boat'], state: 'draft' });
  const goal = {
    state: 'executing' as const,
    objective: 'One boat',
    success_conditions: null,
    max_usd: null,
    last_eval_verdict: null,
    last_eval_rationale: null,
    result_summary: null,
  };
  for (const [seq, goal_id] of ['goal', 'newer'].entries()) {
    expect(unsavedWork()).toHaveLength(1);
    domain().applyGoalChanged(idOf(1), { goal_id, ...goal }, seq);
  }
  expect(unsavedWork()).toEqual([]);
});

test('a text whose field is saving it is named once, and leaving waits for it', async () => {
  const answer = awaitedAnswer();
  const { domain } = openTestWindow({ store: useStore, answer: () => answer.promise });
  keepTyped(
    `comment:${idOf(1)}:answer`,
    'Two boats',
    '',
    (comment, known) => domain().setResponseFeedback(idOf(1), 'answer', { comment }, known),
    {},
  );
  const left = vi.fn();
  afterLastSaves(left);
  expect(unsavedWork().map(({ text }) => text)).toEqual(['Two boats']);
  expect(left).not.toHaveBeenCalled();
  answer.resolve({ feedback: [] });
  await vi.waitFor(() => expect(left).toHaveBeenCalled());
  expect(unsavedWork()).toEqual([]);
});

test('once the sign-in has run out, texts still count, but nobody can read them here', () => {
  openWindowWith('Two boats');
  endSession();
  expect(unsavedWork().map(({ place }) => place)).toEqual(['Hidden until you are signed in', 'Report of an issue']);
});
