import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from '../app-store';
import { finishText, keepTyped, leaveText, resumeText, type SaveText } from './text-saves';

/**
 * A field that saves itself. `place` names what its text belongs to, like `project:ID:description`: what was typed there
 * waits in the window until it is stored, wherever the user goes. Without such text the field shows `serverValue`.
 */
export function useAutoSave(place: string, serverValue: string, save: SaveText) {
  const unsaved = useStore(({ unsavedTexts }) => unsavedTexts[place]?.text);
  const [typed, setTyped] = useState({ place, text: serverValue });
  const [focused, setFocused] = useState(false);
  const resume = useEffectEvent(() => resumeText(place, serverValue, save));
  useEffect(() => {
    resume();
    return () => leaveText(place);
  }, [place]);

  // Saving may cut spaces at the ends, but not under the hands of whoever is about to type the next word.
  const isTypedStored = typed.place === place && typed.text.trim() === serverValue.trim();
  return {
    value: unsaved ?? (focused && isTypedStored ? typed.text : serverValue),
    onChange(text: string) {
      setTyped({ place, text });
      keepTyped(place, text, serverValue, save);
    },
    onBlur() {
      setFocused(false);
      void finishText(place);
    },
    onFocus: () => setFocused(true),
    focused,
  };
}
