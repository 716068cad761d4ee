import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';

export interface UnsavedText {
  text: string;
  /** The text that is stored in its place, as far as known. */
  stored: string;
  /** What was sent since, earliest first. Each may have been stored, also if its save has failed. */
  sent: readonly string[];
  /**
   * `due`: saved within a moment, or once its field is left. `declined`: can't be saved, like an empty name. `draft`:
   * waits until the user sends it, or uses its field.
   */
  state: 'due' | 'saving' | 'declined' | 'failed' | 'draft';
}

export interface UnsavedTextsSlice {
  /** By the place to which each text belongs, like the name of a project. It doesn't matter which field shows it. */
  unsavedTexts: Readonly<Record<string, UnsavedText>>;
  /** Null means that the text is stored. */
  setUnsavedText(place: string, unsaved: UnsavedText | null): void;
}

export const unsavedTextsSessionDefaults = () => ({ unsavedTexts: {} });

export const createUnsavedTextsSlice: AppSlice<UnsavedTextsSlice> = (set) => ({
  ...unsavedTextsSessionDefaults(),
  setUnsavedText: (place, unsaved) =>
    set(({ unsavedTexts }) => ({
      unsavedTexts: unsaved ? { ...unsavedTexts, [place]: unsaved } : withoutKey(unsavedTexts, place),
    })),
});
