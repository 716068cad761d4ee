import { useEffect, useRef } from 'react';
import { useStore } from '../store/app-store';
import { Button, TextBox } from './controls';

interface ComposerProps {
  /** The composer key under which the window keeps what is written. */
  slot: string;
  /** Takes the focus when the window asks for it. */
  isActive: boolean;
  onSend: (prompt: string) => unknown;
}

export function Composer({ slot, isActive, onSend }: ComposerProps) {
  const text = useStore((state) => state.inputDrafts[slot] ?? '');
  const focusRequests = useStore((state) => state.chatComposerFocusGeneration);
  const { setInputDraft } = useStore.getState();
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => box.current?.setSelectionRange(-1, -1), []); // behind a draft that was there before
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request counts
  useEffect(() => {
    if (isActive) box.current?.focus();
  }, [focusRequests]);
  const send = () => {
    const prompt = useStore.getState().inputDraft(slot).trim(); // what is drawn may be sent already
    if (!prompt) return;
    setInputDraft(slot, '');
    return onSend(prompt);
  };
  return (
    <div className="flex gap-2">
      <TextBox ref={box} name="Message" text={text} onChange={(next) => setInputDraft(slot, next)} onEnter={send} />
      <Button name="Send" onClick={send} />
    </div>
  );
}
