import { boundAppStore } from '../bound-app-store';

/** A new file that nobody has saved yet. */
export interface Draft {
  name: string;
  text: string;
}

/** The drafts outlive their views, and end with the window. */
const drafts = new Map<string, Draft>();

/** Returns the draft's key in the list of unsaved files. */
export const draftKey = (draftId: string) => `draft:${draftId}`;

export const readDraft = (draftId: string): Draft => drafts.get(draftId) ?? { name: '', text: '' };

/** Whether something was typed in the draft, and this window still has it. */
export const hasDraft = (draftId: string) => drafts.has(draftId);

/** Returns the user's drafts with text, by id. */
export function unsavedDrafts(): [id: string, Draft][] {
  const { unsavedFileKeys } = boundAppStore().getState(); // without those of a user who has signed out
  return [...drafts].filter(([id, { text }]) => text.trim() !== '' && Object.hasOwn(unsavedFileKeys, draftKey(id)));
}

export function updateDraft(draftId: string, draft: Draft) {
  drafts.set(draftId, draft);
  boundAppStore()
    .getState()
    .setFileUnsaved(draftKey(draftId), draft.text !== '');
}

/** Forgets a draft that was saved, or whose tab was closed. */
export function discardDraft(draftId: string) {
  drafts.delete(draftId);
  boundAppStore().getState().setFileUnsaved(draftKey(draftId), false);
}
