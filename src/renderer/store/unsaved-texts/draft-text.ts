import { useStore } from '../app-store';

/** Returns the text that `useDraftText` shows for this place. */
export const draftText = (place: string) => useStore.getState().unsavedTexts[place]?.text ?? '';

export const setDraftText = (place: string, text: string) =>
  useStore.getState().setUnsavedText(place, text ? { text, stored: '', sent: null, state: 'draft' } : null);
