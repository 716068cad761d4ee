import { useStore } from '../app-store';
import { rememberUser } from '../sign-in/same-user';

/** Like `useAutoSave`, for a text that the user sends when it is finished, like a new task. Empty when there is none. */
export function useDraftText(place: string): [string, (text: string) => void] {
  const text = useStore(({ unsavedTexts }) => unsavedTexts[place]?.text ?? '');
  return [text, (text) => setDraftText(place, text)];
}

/** Returns the text that `useDraftText` shows for this place. */
export const draftText = (place: string) => useStore.getState().unsavedTexts[place]?.text ?? '';

export const setDraftText = (place: string, text: string) =>
  useStore.getState().setUnsavedText(place, text ? { text, stored: '', sent: [], state: 'draft' } : null);

/** For a `TitleField`: what is typed there waits in its place until `saveTitle` is called. */
export const titleDraft = (place: string) => ({
  typed: draftText(place) || undefined,
  onType: (text: string) => setDraftText(place, text),
});

/** The title that was last sent, by place. */
const lastTitles = new Map<string, string>();

/** Saves a new title, if there is one. If the last one could not be saved, it is in the field when that opens again. */
export async function saveTitle(place: string, title: string | undefined, save: (title: string) => Promise<boolean>) {
  const isSameUser = rememberUser(useStore.getState);
  setDraftText(place, '');
  if (!title) return;
  lastTitles.set(place, title);
  if ((await save(title)) || lastTitles.get(place) !== title) return;
  if (isSameUser() && !draftText(place)) setDraftText(place, title);
}
