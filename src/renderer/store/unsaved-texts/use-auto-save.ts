import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from '../app-store';
import { setDraftText } from './draft-text';
import { finishText, keepTyped, leaveText, resumeText, type SaveText } from './text-saves';

/**
 * A field that saves itself. `place` names what its text belongs to, like `project:ID:description`: what was typed there
 * waits in the window until it is stored, wherever the user goes. Without such text the field shows `serverValue`.
 * `onlyOnLeave`: not after each pause.
 */
export function useAutoSave(place: string, serverValue: string, save: SaveText, { onlyOnLeave = false } = {}) {
  const unsaved = useStore(({ unsavedTexts }) => unsavedTexts[place]?.text);
  const [typed, setTyped] = useState<{ place: string; text: string } | null>(null);
  const [focused, setFocused] = useState(false);
  const resume = useEffectEvent(() => resumeText(place, serverValue, save));
  useEffect(() => {
    resume();
    return () => leaveText(place);
  }, [place]);

  // Saving may cut spaces at the ends, but not under the hands of whoever is about to type the next word.
  const isTypedStored = typed?.place === place && typed.text.trim() === serverValue.trim();
  return {
    value: unsaved ?? (isTypedStored ? typed.text : serverValue),
    onChange(text: string) {
      setTyped({ place, text });
      keepTyped(place, text, serverValue, save, onlyOnLeave);
    },
    onBlur() {
      setFocused(false);
      setTyped(null);
      void finishText(place);
    },
    onFocus: () => setFocused(true),
    /** Forgets what was typed and is not on its way yet. */
    discard() {
      setTyped(null);
      useStore.getState().setUnsavedText(place, null);
    },
    focused,
  };
}

/** The same for a text that a person sends when it is done, like a new task. Empty: there is none. */
export function useDraftText(place: string): [string, (text: string) => void] {
  const text = useStore(({ unsavedTexts }) => unsavedTexts[place]?.text ?? '');
  return [text, (text) => setDraftText(place, text)];
}
