import { createStore } from 'zustand/vanilla';
import { boundAppStore } from '../bound-app-store';
import { withoutKey } from '../collections';

/** A new file that nobody has saved yet. */
export interface Draft {
  name: string;
  text: string;
}

/** The drafts outlive their views, and end with the window. */
const drafts = createStore<Readonly<Record<string, Draft>>>(() => ({}));

/** Calls the listener when any of them changes. Returns a function that removes it. */
export const onDrafts = drafts.subscribe;

/** Returns the draft's key in the list of unsaved files. */
export const draftKey = (draftId: string) => `draft:${draftId}`;

export const readDraft = (draftId: string): Draft => drafts.getState()[draftId] ?? { name: '', text: '' };

/** Whether something was typed in the draft, and this window still has it. */
export const hasDraft = (draftId: string) => Object.hasOwn(drafts.getState(), draftId);

/** Returns the user's drafts with text, by id. */
export function unsavedDrafts(): [id: string, Draft][] {
  const { unsavedFileKeys } = boundAppStore().getState(); // without those of a user who has signed out
  return Object.entries(drafts.getState()).filter(
    ([id, { text }]) => text.trim() !== '' && Object.hasOwn(unsavedFileKeys, draftKey(id)),
  );
}

export function updateDraft(draftId: string, draft: Draft) {
  boundAppStore()
    .getState()
    .setFileUnsaved(draftKey(draftId), draft.text !== '');
  drafts.setState({ [draftId]: draft });
}

/** Forgets a draft that was saved, or whose tab was closed. */
export function discardDraft(draftId: string) {
  boundAppStore().getState().setFileUnsaved(draftKey(draftId), false);
  drafts.setState((all) => withoutKey(all, draftId), true);
}
