import { useStore } from '../app-store';

/** Returns the text that `useDraftText` shows for this place. */
export const draftText = (place: string) => useStore.getState().unsavedTexts[place]?.text ?? '';

export const setDraftText = (place: string, text: string) =>
  useStore.getState().setUnsavedText(place, text ? { text, stored: '', sent: null, state: 'draft' } : null);

/** For a `TitleField`: what is typed there waits in its place until `saveTitle` is called. */
export const titleDraft = (place: string) => ({
  typed: draftText(place) || undefined,
  onType: (text: string) => setDraftText(place, text),
});

/** Saves a new title, if there is one. One that could not be saved is in the field when that opens again. */
export async function saveTitle(place: string, title: string | undefined, save: (title: string) => Promise<boolean>) {
  const { sidebarScopeKey } = useStore.getState();
  setDraftText(place, '');
  if (!title || (await save(title))) return;
  const isSameUser = sidebarScopeKey === useStore.getState().sidebarScopeKey;
  if (isSameUser && !draftText(place)) setDraftText(place, title);
}
