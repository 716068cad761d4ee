import { useStore } from '../../../store/app-store';
import { vornStore } from '../../../store/session/running-session';
import { rememberUser } from '../../../store/sign-in/same-user';
import { draftText, setDraftText } from '../../../store/unsaved-texts/draft-text';
import { joinTexts } from '../../../store/unsaved-texts/join-texts';
import type { UnsavedText } from '../../../store/unsaved-texts/unsaved-texts-slice';

/** The place of unsaved text in the field for new tasks. Each line is a task. */
export const NEW_TASKS = 'todo:new';
export const notePlace = (taskId: string) => `todo:${taskId}:note`;
/** The note of the first new task. */
export const NEW_NOTE = notePlace('new');

/** Saves a task's note, together with what other windows or devices have written there since the user began. */
export function saveNote(taskId: string, text: string, unsaved: UnsavedText): Promise<boolean> {
  const join = (stored: string) => joinTexts(text, stored, unsaved).trim();
  return vornStore().getState().patchTodo(taskId, { detail: text.trim() }, join);
}

/** The title of the last task that came back. */
let lastRefused = '';

/**
 * Adds a task and resolves to whether it was saved. If not, its title comes back to the field, after those that came
 * back earlier and before what is being written there. The note that it has got meanwhile comes back, too.
 */
export async function addTask(title: string, note: string): Promise<boolean> {
  const isSameUser = rememberUser(useStore.getState);
  const { getState } = vornStore();
  const adding = getState().addTodo(title, note);
  const id = getState().briefing?.todos.at(-1)?.id ?? ''; // the store has added it to the list already
  if (await adding) return true;
  if (!isSameUser()) return false; // it isn't for another user's eyes

  const titles = draftText(NEW_TASKS).split('\n');
  titles.splice(titles.indexOf(lastRefused) + 1, 0, title);
  setDraftText(NEW_TASKS, titles.filter(Boolean).join('\n'));
  lastRefused = title;
  const notes = [draftText(notePlace(id)) || note, draftText(NEW_NOTE)];
  setDraftText(notePlace(id), '');
  setDraftText(NEW_NOTE, notes.filter(Boolean).join('\n\n'));
  return false;
}
