import { shareNextRun } from '@vorn/client-core/store/turns';
import { systemClock } from '@vorn/gateway-api/clock';
import { boundAppStore } from '../bound-app-store';
import { answers } from '../gateway/answers';
import { currentRuntime } from '../session/running-session';
import type { UnsavedText } from './unsaved-texts-slice';

/**
 * Saves a text, and returns whether that succeeded. Returns null if the text can't be saved, like an empty name: the
 * stored text is then shown again once the field is left. `unsaved` has the text on which this one is based, for places
 * that others may change, too.
 */
export type SaveText = (text: string, unsaved: UnsavedText) => Promise<boolean> | null;

export interface SaveOptions {
  /** Saves the text when the field is left, and not after each pause. */
  onlyOnLeave?: boolean;
  /** `save` keeps what others have written. After an outage, it is then called again even if the field has gone. */
  joins?: boolean;
}

const AUTOSAVE_DELAY = 800;

interface Saver {
  save: SaveText;
  joins: boolean;
  timer?: ReturnType<typeof setTimeout>;
  /** Saves the text, after the previous save of the same place. */
  run(): Promise<void>;
  lastRun?: Promise<void>;
  /** Gives up waiting for the gateway's return. */
  stopWaiting?(): void;
}

const savers = new Map<string, Saver>();

const unsavedTexts = () => boundAppStore().getState().unsavedTexts;
const setUnsavedText = (place: string, unsaved: UnsavedText | null) =>
  boundAppStore().getState().setUnsavedText(place, unsaved);

/** Remembers what was typed until it is saved. */
export function keepTyped(place: string, text: string, stored: string, save: SaveText, options: SaveOptions) {
  const { stored: known = stored, sent = [] } = unsavedTexts()[place] ?? {};
  setUnsavedText(place, { text, stored: known, sent, state: 'due' });
  saveLater(place, save, options);
}

/**
 * Reads again what may have changed during an outage. A text that is saved without that could replace what others have
 * written meanwhile. Returns whether it succeeded.
 */
export async function readStoredTexts(): Promise<boolean> {
  const domain = currentRuntime()?.store.getState();
  return domain !== undefined && (await Promise.all([domain.fetchProjects(), domain.fetchBriefing()])).every(Boolean);
}

/**
 * Called when a field is mounted, and when the gateway is back. If saving its text failed before, tries again. If the
 * stored text has changed, only a save that joins both does so: any other text then waits until its field is used.
 */
export function resumeText(place: string, stored: string, save: SaveText, { joins }: SaveOptions) {
  const unsaved = unsavedTexts()[place];
  if (unsaved?.state !== 'failed') return;
  if (!joins && ![unsaved.stored, unsaved.text].includes(stored)) {
    return setUnsavedText(place, { ...unsaved, state: 'draft' });
  }
  setUnsavedText(place, { ...unsaved, state: 'due' });
  saveLater(place, save, { joins });
}

/** Called when the field is left. Saves its text at once. */
export async function finishText(place: string): Promise<void> {
  const unsaved = unsavedTexts()[place];
  if (!unsaved) return;
  await (unsaved.state === 'saving' ? savers.get(place)?.lastRun : saveNow(place));
  if (unsavedTexts()[place]?.state === 'declined') setUnsavedText(place, null);
}

/** Called when the field is unmounted. A text that could not be saved waits for its return. */
export function leaveText(place: string) {
  if (isExpected(unsavedTexts()[place])) void finishText(place);
}

/** Saves all texts at once, even those that could not be saved before. Returns null when there are none. */
export function finishTexts(): Promise<unknown> | null {
  const places = Object.keys(unsavedTexts()).filter((place) => unsavedTexts()[place]?.state !== 'draft');
  return places.length > 0 && currentRuntime() ? Promise.all(places.map(finishText)) : null;
}

const isExpected = (unsaved?: UnsavedText) => unsaved && unsaved.state !== 'failed' && unsaved.state !== 'draft';

function saveLater(place: string, save: SaveText, { onlyOnLeave, joins = false }: SaveOptions) {
  const saver = savers.get(place) ?? { save, joins, run: shareNextRun(systemClock, () => send(place)) };
  savers.set(place, saver);
  Object.assign(saver, { save, joins });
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
  if (text === unsaved.stored && unsaved.sent.length === 0) return setUnsavedText(place, null);
  // Without a session, the text waits until the same user is back.
  const saving = currentRuntime() ? save(text, unsaved) : Promise.resolve(false);
  if (saving === null) return setUnsavedText(place, { ...unsaved, state: 'declined' });
  const sent = unsaved.sent.at(-1) === text ? unsaved.sent : [...unsaved.sent, text];
  setUnsavedText(place, { ...unsaved, sent, state: 'saving' });
  const isSaved = await saving;
  const now = unsavedTexts()[place];
  if (!now) return; // the user has signed out
  const isNewest = now.state === 'saving' && now.text === text;
  if (isNewest && !isSaved) saveOnReturn(place);
  if (isNewest) setUnsavedText(place, isSaved ? null : { ...now, state: 'failed' });
  else if (isSaved) setUnsavedText(place, { ...now, stored: text, sent: now.sent.slice(now.sent.indexOf(text) + 1) });
}

/** Saves the text once the gateway is back, even if its field has gone by then. */
function saveOnReturn(place: string) {
  const saver = savers.get(place);
  if (!saver?.joins) return;
  saver.stopWaiting?.();
  const stop = answers.onReturn(() => void retry());
  saver.stopWaiting = stop;
  const retry = async () => {
    if (!(await readStoredTexts())) return; // the gateway may have gone again
    stop();
    if (unsavedTexts()[place]?.state === 'failed') void saveNow(place);
  };
}
