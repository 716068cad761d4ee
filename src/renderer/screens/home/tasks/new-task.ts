import { useStore } from '../../../store/app-store';
import { vornStore } from '../../../store/session/running-session';
import { draftText, setDraftText } from '../../../store/unsaved-texts/draft-text';
import { joinTexts } from '../../../store/unsaved-texts/join-texts';
import type { UnsavedText } from '../../../store/unsaved-texts/unsaved-texts-slice';

/** Where the line for new tasks keeps what is written in it: each line is a task. */
export const NEW_TASKS = 'todo:new';
export const notePlace = (taskId: string) => `todo:${taskId}:note`;
/** Goes along with the first of them. */
export const NEW_NOTE = notePlace('new');

/** With what another window or device has written there since the note was begun. */
export function saveNote(taskId: string, text: string, unsaved: UnsavedText): Promise<boolean> {
  const { briefing, patchTodo } = vornStore().getState();
  const stored = briefing?.todos.find(({ id }) => id === taskId)?.detail ?? '';
  return patchTodo(taskId, { detail: joinTexts(text, stored, unsaved).trim() });
}

/** The task that came back last. */
let lastRefused = '';

/**
 * Adds a task. One that can't be saved comes back with the note that it has got since, behind those that came back before
 * and ahead of what is being written. Resolves to whether it was saved.
 */
export async function addTask(title: string, note: string): Promise<boolean> {
  const { sidebarScopeKey } = useStore.getState();
  const { getState } = vornStore();
  const adding = getState().addTodo(title, note);
  const id = getState().briefing?.todos.at(-1)?.id ?? ''; // it is in the list by now
  if (await adding) return true;
  if (sidebarScopeKey !== useStore.getState().sidebarScopeKey) return false; // nobody finds what another user wrote

  const titles = draftText(NEW_TASKS).split('\n');
  titles.splice(titles.indexOf(lastRefused) + 1, 0, title);
  setDraftText(NEW_TASKS, titles.filter(Boolean).join('\n'));
  lastRefused = title;
  const notes = [draftText(notePlace(id)) || note, draftText(NEW_NOTE)];
  setDraftText(notePlace(id), '');
  setDraftText(NEW_NOTE, notes.filter(Boolean).join('\n\n'));
  return false;
}
