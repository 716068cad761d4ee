import { shareNextRun } from '@vorn/client-core/store/turns';
import { systemClock } from '@vorn/gateway-api/clock';
import { currentRuntime } from '../session/running-session';
import { boundAppStore } from '../store-view';
import type { UnsavedText } from './unsaved-texts-slice';

/**
 * Answers whether the text is stored. Null: it is nothing to store, and what is stored shows again once the field is left.
 * `unsaved` tells what it was made of, for places where others may write at the same time.
 */
export type SaveText = (text: string, unsaved: UnsavedText) => Promise<boolean> | null;

const AUTOSAVE_DELAY = 800;

interface Saver {
  save: SaveText;
  timer?: ReturnType<typeof setTimeout>;
  /** Saves of one place follow one another. */
  run(): Promise<void>;
  lastRun?: Promise<void>;
}

const savers = new Map<string, Saver>();

const unsavedTexts = () => boundAppStore().getState().unsavedTexts;
const setUnsavedText = (place: string, unsaved: UnsavedText | null) =>
  boundAppStore().getState().setUnsavedText(place, unsaved);

/** Keeps what was typed until it is stored, which it is after a pause, or only once the field is left. */
export function keepTyped(place: string, text: string, stored: string, save: SaveText, onlyOnLeave: boolean) {
  const { stored: known = stored, sent = null } = unsavedTexts()[place] ?? {};
  setUnsavedText(place, { text, stored: known, sent, state: 'due' });
  saveLater(place, save, onlyOnLeave);
}

/** The field is back with a text that could not be saved: it is tried again, unless somebody has written there since. */
export function resumeText(place: string, stored: string, save: SaveText) {
  const unsaved = unsavedTexts()[place];
  if (unsaved?.state !== 'failed' || ![unsaved.stored, unsaved.text].includes(stored)) return;
  setUnsavedText(place, { ...unsaved, state: 'due' });
  saveLater(place, save, false);
}

/** The field is left: what it holds is saved at once. */
export async function finishText(place: string): Promise<void> {
  const unsaved = unsavedTexts()[place];
  if (!unsaved) return;
  await (unsaved.state === 'saving' ? savers.get(place)?.lastRun : saveNow(place));
  if (unsavedTexts()[place]?.state === 'declined') setUnsavedText(place, null);
}

/** The field goes. What could not be saved waits for its return. */
export function leaveText(place: string) {
  if (isExpected(unsavedTexts()[place])) void finishText(place);
}

/** Saves all at once, and tries again what could not be saved before. Null: there is nothing. */
export function finishTexts(): Promise<unknown> | null {
  const places = Object.keys(unsavedTexts()).filter((place) => unsavedTexts()[place]?.state !== 'draft');
  return places.length > 0 && currentRuntime() ? Promise.all(places.map(finishText)) : null;
}

const isExpected = (unsaved?: UnsavedText) => unsaved && unsaved.state !== 'failed' && unsaved.state !== 'draft';
export const isTextSaveExpected = () => Object.values(unsavedTexts()).some(isExpected);

/** The listener hears when that changes. Returns what removes it. */
export function onTextSaveExpected(listener: () => void): () => void {
  let wasExpected = isTextSaveExpected();
  return boundAppStore().subscribe((state, before) => {
    if (state.unsavedTexts === before.unsavedTexts || isTextSaveExpected() === wasExpected) return;
    wasExpected = !wasExpected;
    listener();
  });
}

function saveLater(place: string, save: SaveText, onlyOnLeave: boolean) {
  const saver = savers.get(place) ?? { save, run: shareNextRun(systemClock, () => send(place)) };
  savers.set(place, saver);
  saver.save = save;
  clearTimeout(saver.timer);
  if (!onlyOnLeave) saver.timer = setTimeout(() => void saveNow(place), AUTOSAVE_DELAY);
}

async function saveNow(place: string) {
  const saver = savers.get(place);
  clearTimeout(saver?.timer);
  if (saver) saver.lastRun = saver.run();
  await saver?.lastRun;
}

async function send(place: string) {
  const unsaved = unsavedTexts()[place];
  const save = savers.get(place)?.save;
  if (!unsaved || !save) return;
  const { text } = unsaved;
  if (text === unsaved.stored && unsaved.sent === null) return setUnsavedText(place, null);
  // Without a session it waits for the same person's return.
  const saving = currentRuntime() ? save(text, unsaved) : Promise.resolve(false);
  if (saving === null) return setUnsavedText(place, { ...unsaved, state: 'declined' });
  setUnsavedText(place, { ...unsaved, state: 'saving' });
  const isSaved = await saving;
  const now = unsavedTexts()[place];
  if (!now) return; // the user has signed out
  const isNewest = now.state === 'saving' && now.text === text;
  if (isNewest) setUnsavedText(place, isSaved ? null : { ...now, sent: text, state: 'failed' });
  else setUnsavedText(place, { ...now, stored: isSaved ? text : now.stored, sent: isSaved ? null : text });
}
