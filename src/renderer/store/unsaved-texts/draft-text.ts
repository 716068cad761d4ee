import { useStore } from '../app-store';

/** What `useDraftText` shows in that place. */
export const draftText = (place: string) => useStore.getState().unsavedTexts[place]?.text ?? '';

export const setDraftText = (place: string, text: string) =>
  useStore.getState().setUnsavedText(place, text ? { text, stored: '', sent: null, state: 'draft' } : null);
