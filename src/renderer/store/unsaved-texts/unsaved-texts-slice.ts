import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';

export interface UnsavedText {
  text: string;
  /** What is stored in its place, as far as anybody knows. */
  stored: string;
  /** What a failed save has sent. It may have arrived all the same. */
  sent: string | null;
  /**
   * `due`: it is saved within a moment, or once its field is left. `declined`: it is nothing to store, like an empty name.
   * `draft`: it waits for the person to send it.
   */
  state: 'due' | 'saving' | 'declined' | 'failed' | 'draft';
}

export interface UnsavedTextsSlice {
  /** By the place that each belongs to, like the name of a project, and not by the field that shows it at the moment. */
  unsavedTexts: Readonly<Record<string, UnsavedText>>;
  /** Null: it is stored. */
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
