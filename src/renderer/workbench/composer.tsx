import { threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import { useEffect, useRef } from 'react';
import { useStore } from '../store/app-store';
import { sendWritten } from '../store/composer/send-message';
import { Button, TextBox } from './controls';

interface ComposerProps {
  /** The composer key under which the window keeps what is written. */
  slot: string;
  /** Takes the focus when the window asks for it. */
  isActive: boolean;
  onSend: (prompt: string) => unknown;
}

export function Composer({ slot, isActive }: ComposerProps) {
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
    const page = useStore.getState().currentTabPage();
    const workspaceId = slot !== 'home' && page.type === 'newThread' ? page.workspaceId : undefined;
    return sendWritten({ slot, threadId: threadIdFromComposerKey(slot), workspaceId });
  };
  return (
    <div className="flex gap-2">
      <TextBox ref={box} name="Message" text={text} onChange={(next) => setInputDraft(slot, next)} onEnter={send} />
      <Button name="Send" onClick={send} />
    </div>
  );
}
