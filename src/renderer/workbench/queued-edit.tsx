/*
 * Edits a queued message in the draft of its composer slot. The text lives in the application's
 * store, where `sendWritten` is left to find it, since saving passes only the slot and the thread.
 */
import { useEffect, useRef } from 'react';
import { useStore } from '../store/app-store';
import { cancelEditingQueued } from '../store/composer/queued-edits';
import { sendWritten } from '../store/composer/send-message';
import { Button, TextBox } from './controls';

/** The composer while it holds a queued message. */
export function QueuedEdit({ threadId, slot }: { threadId: string; slot: string }) {
  const text = useStore((state) => state.inputDrafts[slot] ?? '');
  const box = useRef<HTMLTextAreaElement>(null);
  // The empty dependency list moves the focus once, on mounting; later renders leave it where the
  // user put it.
  useEffect(() => box.current?.focus(), []);
  const save = () => sendWritten({ slot, threadId });
  return (
    <div className="flex gap-2">
      <TextBox
        ref={box}
        name="Queued message"
        text={text}
        onChange={(next) => useStore.getState().setInputDraft(slot, next)}
        onEnter={save}
      />
      <Button name="Save" onClick={save} />
      <Button name="Cancel" onClick={() => cancelEditingQueued(threadId, slot)} />
    </div>
  );
}
