import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';
import type { TextPlace } from './text-place';

export interface UnsavedText {
  text: string;
  /**
   * The versions on which the text may be based: the one that was stored when the user began, and those that were sent
   * since. Each of these may have been stored, also if its save has failed.
   */
  known: readonly string[];
  /**
   * `due`: saved within a moment, or once its field is left. `declined`: can't be saved, like an empty name. `failed`:
   * saved once the gateway is back. `draft`: waits until the user sends it.
   */
  state: 'due' | 'saving' | 'declined' | 'failed' | 'draft';
}

export interface UnsavedTextsSlice {
  /** By `TextPlace`. */
  unsavedTexts: Readonly<Record<string, UnsavedText>>;
  /** Null means that the text is stored. */
  setUnsavedText(place: TextPlace, unsaved: UnsavedText | null): void;
}

export const unsavedTextsSessionDefaults = () => ({ unsavedTexts: {} });

export const createUnsavedTextsSlice: AppSlice<UnsavedTextsSlice> = (set) => ({
  ...unsavedTextsSessionDefaults(),
  setUnsavedText: (place, unsaved) =>
    set(({ unsavedTexts }) => ({
      unsavedTexts: unsaved ? { ...unsavedTexts, [place]: unsaved } : withoutKey(unsavedTexts, place),
    })),
});

/** Returns what is to be remembered of a text that was typed. Nothing if it is as it was before, and nothing was sent. */
export function typedText(
  before: UnsavedText | undefined,
  text: string,
  stored: string,
  state: UnsavedText['state'],
): UnsavedText | null {
  const known = before?.known ?? [stored];
  return known.length === 1 && known[0] === text ? null : { text, known, state };
}
