import { type KeyboardEvent, useRef, useState } from 'react';
import { isWriting } from '../keys/focused';
import { useStore } from '../store/app-store';
import { cancelEditingQueued } from '../store/composer/queued-edits';
import {
  type ComposerPlace,
  dropSuspect,
  selectCanSend,
  sendSuspect,
  sendWritten,
} from '../store/composer/send-message';
import { storeView } from '../store/store-view';
import { AttachmentsRow } from './attachments/attachments-row';
import { DropOverlay } from './attachments/drop-overlay';
import { useAttachmentIntake } from './attachments/use-attachment-intake';
import { useDictation } from './dictation/use-dictation';
import { Editor, type EditorSize } from './editor/editor';
import { focusAtEnd, useEditorFocus } from './editor/use-editor-focus';
import { usePlaceholder } from './editor/use-placeholder';
import { useTypingCapture } from './editor/use-typing-capture';
import { GoalBar } from './goal/goal-bar';
import { GoalStrip } from './goal/goal-strip';
import { QueuedMessagesTray } from './queue/queued-messages-tray';
import { SecretWarningModal } from './secret-warning-modal';
import { Toolbar } from './toolbar';

export interface InputViewProps extends ComposerPlace {
  size?: EditorSize;
  /** The user sees it. */
  isActive?: boolean;
  /** Types the placeholder in. */
  animatePlaceholder?: boolean;
  /** In place of the greetings. */
  placeholder?: string;
  /** The agent works, and can be stopped. */
  isAgentBusy?: boolean;
}

/** Where the user writes, attaches, speaks and sends. */
export function InputView({
  size = 'medium',
  isActive = true,
  animatePlaceholder = false,
  placeholder,
  isAgentBusy = false,
  ...place
}: InputViewProps) {
  const { slot, threadId } = place;
  const editor = useRef<HTMLTextAreaElement>(null);
  const focus = () => focusAtEnd(editor.current);
  useEditorFocus(editor, isActive);
  useTypingCapture(editor, place, isActive);
  const greeting = usePlaceholder(animatePlaceholder);
  const isEditingQueued = useStore(({ editByThread }) => threadId !== null && threadId in editByThread);
  const intake = useAttachmentIntake(slot, { onAttached: focus });
  const dictation = useDictation({
    enabled: isActive,
    onTranscript(text) {
      const { inputDraft, setInputDraft } = useStore.getState();
      setInputDraft(slot, joinWords(inputDraft(slot), text));
      if (!isWriting()) focus(); // who has gone on writing is left where they are
    },
  });

  const [isGoalArmed, setIsGoalArmed] = useState(false);
  const send = async () => {
    if (!isGoalArmed || !selectCanSend(slot)(storeView())) return sendWritten(place);
    setIsGoalArmed(false);
    if (!(await sendWritten(place, { asGoal: true }))) setIsGoalArmed(true);
  };

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    dictation.onKeyDown(event);
    if (event.defaultPrevented) return;
    if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault();
      if (!event.repeat) void send(); // held, it would go on to steer what it has just queued
    } else if (event.key === 'Escape' && isEditingQueued && threadId !== null) {
      event.preventDefault();
      void cancelEditingQueued(threadId, slot);
    }
  };

  return (
    <>
      {threadId !== null && <GoalStrip threadId={threadId} />}
      {isGoalArmed && <GoalBar onLeave={() => setIsGoalArmed(false)} />}
      {threadId !== null && <QueuedMessagesTray threadId={threadId} slot={slot} />}
      <div
        {...intake.boxProps}
        className={`bg-surface-raised shadow-composer rounded-card has-[textarea:focus]:border-line-strong relative border ${dictation.state === 'listening' ? 'border-line-strong' : 'border-line'}`}
      >
        <div className={intake.isDraggedOver ? 'opacity-30' : ''}>
          <AttachmentsRow slot={slot} />
          <Editor
            ref={editor}
            slot={slot}
            size={size}
            aria-label={isEditingQueued ? 'Queued message' : 'Message'}
            placeholder={placeholder ?? greeting}
            onKeyDown={onKeyDown}
            onKeyUp={dictation.onKeyUp}
            onBlur={dictation.onBlur}
            onPaste={intake.onPaste}
          />
          <Toolbar
            {...{ slot, threadId, isAgentBusy, isEditingQueued }}
            opensBelow={size === 'tall'}
            dictation={dictation.state}
            onAttach={intake.pickFiles}
            onGoal={() => {
              setIsGoalArmed(true);
              focus();
            }}
            onModelMenuClosed={focus}
            onSend={send}
          />
        </div>
        {intake.isDraggedOver && <DropOverlay />}
        {intake.fileInput}
      </div>
      {isActive && <SecretWarning place={place} onAnswered={focus} />}
    </>
  );
}

/** Asks about a message that was held back, once its composer is in view. */
function SecretWarning({ place, onAnswered }: { place: ComposerPlace; onAnswered(): void }) {
  const isSuspect = useStore(({ suspectBySlot }) => place.slot in suspectBySlot);
  if (!isSuspect) return null;
  return (
    <SecretWarningModal
      onConfirm={() => {
        void sendSuspect(place);
        onAnswered();
      }}
      onCancel={() => {
        dropSuspect(place.slot);
        onAnswered();
      }}
    />
  );
}

const joinWords = (written: string, said: string) =>
  written.trim() === '' ? said : /\s$/.test(written) ? written + said : `${written} ${said}`;
