import type { TodoItem } from '@vorn/gateway-api/briefing';
import { useStore } from '../../../store/app-store';
import { vornStore } from '../../../store/session/running-session';
import { rememberUser } from '../../../store/sign-in/same-user';
import { draftText, setDraftText } from '../../../store/unsaved-texts/draft-text';
import type { TextPlace } from '../../../store/unsaved-texts/text-place';

/**
 * The ids under which new tasks were first shown, by the gateway's ids. After another sign-in, tasks have only the latter,
 * and the notes that were begun before still belong to them.
 */
const firstIds = new Map<string, string>();

/** The place of unsaved text in the field for new tasks. Each line is a task. */
export const NEW_TASKS = 'newTask:';
export const notePlace = (taskId: string): TextPlace => `taskNote:${firstIds.get(taskId) ?? taskId}`;
/** The note of the first new task. */
export const NEW_NOTE = notePlace('new');

/**
 * Saves a task's note, together with what other windows or devices have written there since the user began. If a new
 * briefing lacks the task, both come back to the field for new tasks.
 */
export async function saveNote(
  { id, text: title }: TodoItem,
  note: string,
  known: readonly string[],
): Promise<boolean> {
  const { getState } = vornStore();
  const find = () => getState().briefing?.todos.find((todo) => notePlace(todo.id) === notePlace(id));
  const todo = find();
  if (todo && (await getState().patchTodo(todo.id, { detail: note }, known))) return true;
  const isGone = (await getState().fetchBriefing()) && !find();
  if (isGone && draftText(notePlace(id))) comeBack(id, title);
  return false;
}

/** The title of the last task that came back. */
let lastRefused = '';

/**
 * Shows a task in the field for new ones, after those that came back earlier and before what is being written there.
 * The note that it has got meanwhile comes back, too.
 */
function comeBack(id: string, title: string, note = '') {
  const titles = draftText(NEW_TASKS).split('\n');
  titles.splice(titles.indexOf(lastRefused) + 1, 0, title);
  setDraftText(NEW_TASKS, titles.filter(Boolean).join('\n'));
  lastRefused = title;
  const notes = [draftText(notePlace(id)) || note, draftText(NEW_NOTE)];
  setDraftText(notePlace(id), '');
  setDraftText(NEW_NOTE, notes.filter(Boolean).join('\n\n'));
}

/** Adds a task and resolves to whether it was saved. If not, it comes back to the field. */
export async function addTask(title: string, note: string): Promise<boolean> {
  const isSameUser = rememberUser(useStore.getState);
  const { getState } = vornStore();
  const adding = getState().addTodo(title, note);
  const id = getState().briefing?.todos.at(-1)?.id ?? ''; // the store has added it to the list already
  if (await adding) {
    const givenId = await getState().savedTodoId(id);
    if (givenId !== null) firstIds.set(givenId, id);
    return true;
  }
  if (isSameUser()) comeBack(id, title, note); // it isn't for another user's eyes
  return false;
}
