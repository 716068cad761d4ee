import { useStore } from '../app-store';
import type { TextPlace } from './text-place';
import { saveDraft } from './text-saves';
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

/** Saves a new title, if there is one. Until that has succeeded, it is in the field when that opens again. */
export async function saveTitle(
  place: TextPlace,
  title: string | undefined,
  save: (title: string) => Promise<boolean>,
) {
  useStore.getState().setUnsavedText(place, null);
  if (!title) return;
  setDraftText(place, title);
  await saveDraft(place, save);
}
