import { useStore } from '../app-store';
import { rememberUser } from '../sign-in/same-user';
import type { TextPlace } from './text-place';
import { typedText } from './unsaved-texts-slice';

/**
 * Like `useAutoSave`, for a text that the user sends when it is finished, like a new task. `stored` is the text that it
 * changes, if there is one.
 */
export function useDraftText(place: TextPlace, stored = ''): [string, (text: string) => void] {
  const text = useStore(({ unsavedTexts }) => unsavedTexts[place]?.text ?? stored);
  return [text, (text) => setDraftText(place, text, stored)];
}

/** Returns the text that `useDraftText` shows for this place. */
export const draftText = (place: TextPlace) => useStore.getState().unsavedTexts[place]?.text ?? '';

export function setDraftText(place: TextPlace, text: string, stored = '') {
  const { unsavedTexts, setUnsavedText } = useStore.getState();
  setUnsavedText(place, typedText(unsavedTexts[place], text, stored, 'draft'));
}

/** For a `TitleField`: what is typed there waits in its place until `saveTitle` is called. */
export const titleDraft = (place: TextPlace) => ({
  typed: draftText(place) || undefined,
  onType: (text: string) => setDraftText(place, text),
});

/** The title that was last sent, by place. */
const lastTitles = new Map<TextPlace, string>();

/** Saves a new title, if there is one. If the last one could not be saved, it is in the field when that opens again. */
export async function saveTitle(
  place: TextPlace,
  title: string | undefined,
  save: (title: string) => Promise<boolean>,
) {
  const isSameUser = rememberUser(useStore.getState);
  setDraftText(place, '');
  if (!title) return;
  lastTitles.set(place, title);
  if ((await save(title)) || lastTitles.get(place) !== title) return;
  if (isSameUser() && !draftText(place)) setDraftText(place, title);
}
