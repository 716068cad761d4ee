/*
 * Ties the hold gesture to the composer's draft. When speech ends, `onSpoken` notes the text
 * before the caret and returns the function that sends the audio and merges the words into the
 * draft as it is by then. Failures go to `onError`, whose retry `report` may offer in a toast. The
 * user remembered at mount is compared before sending, after the answer and before reporting, so
 * the words of one user don't end up with another.
 */
import { ErrorCode, HttpError, isErrorCode, isTransientHttpError, statusOf } from '@vorn/gateway-api/http-error';
import { type RefObject, useState } from 'react';
import { isWriting } from '../../keys/focused';
import { useStore } from '../../store/app-store';
import { composerAtHand } from '../../store/composer/written';
import { holdWindowFor } from '../../store/leaving/awaited-saves';
import { currentRuntime } from '../../store/session/running-session';
import { createSessionTransport } from '../../store/session/session-transport';
import { rememberUser } from '../../store/sign-in/same-user';
import { focusComposerAtEnd } from '../editor/use-editor-focus';
import { MicrophoneDeniedError, startRecording } from './recording';
import { useHoldToDictate } from './use-hold-to-dictate';

/**
 * Dictation by holding Space in the composer's editor, which gets the returned handlers. The words go where the caret was
 * when Space was released, even if the composer has gone meanwhile. Failures show as toasts.
 */
export function useComposerDictation(slot: string, editor: RefObject<HTMLTextAreaElement | null>, enabled: boolean) {
  const [isSameUser] = useState(() => rememberUser(useStore.getState));
  return useHoldToDictate({
    enabled,
    startRecording,
    onSpoken() {
      const before = editor.current?.value.slice(0, editor.current.selectionEnd);
      return async (audio) => {
        if (!currentRuntime() || !isSameUser()) throw signedOut();
        const transcript = createSessionTransport().transcribe(audio);
        void holdWindowFor(transcript);
        const text = await transcript;
        if (!text || !isSameUser()) return;
        const { inputDraft, setInputDraft } = useStore.getState();
        const place = composerAtHand(useStore.getState(), slot);
        const draft = inputDraft(place);
        // If the draft still begins with what stood before the caret, the words go in there: "Dear
        // " before the caret of "Dear all" and the words "guests and" give "Dear guests and all".
        // If it has become "Hi all" meanwhile, or the editor was gone, they go to the end: "Hi all
        // guests and".
        const head = before !== undefined && draft.startsWith(before) ? before : draft;
        const rest = draft.slice(head.length);
        setInputDraft(place, joinWords(head, text) + (/^[\p{L}\p{N}]/u.test(rest) ? ' ' : '') + rest);
        if (!isWriting()) focusComposerAtEnd(editor.current); // who is writing elsewhere stays there
      };
    },
    onError(error, retry) {
      // After the sign-in has run out, the recording waits for the user's return.
      if (isSameUser()) report(isErrorCode(error, ErrorCode.Unauthorized) ? signedOut() : error, retry);
    },
  });
}

/**
 * A blank draft is replaced together with its whitespace, and one that ends in whitespace gets no
 * second space.
 */
const joinWords = (written: string, said: string) =>
  written.trim() === '' ? said : /\s$/.test(written) ? written + said : `${written} ${said}`;

const signedOut = () => new Error('Nobody is signed in.');

function report(error: unknown, retry?: () => void) {
  const { addToast, notifyError } = useStore.getState();
  // An error that is no answer from the server, such as a lost connection or `signedOut()`, counts
  // as worth another try; an HTTP error does so only if it is transient.
  const mayWorkLater = !(error instanceof HttpError) || isTransientHttpError(error);
  // The toast keeps the recording until it is dismissed.
  const recording =
    retry && mayWorkLater ? { actions: [{ label: 'Try again', onClick: retry }], holds: 'What you dictated' } : {};
  // No recording has begun in this case, so the toast offers nothing to send again.
  if (error instanceof MicrophoneDeniedError) {
    addToast({
      type: 'error',
      title: 'Microphone access denied',
      description: 'Allow Vorn to use the microphone in System Settings › Privacy & Security.',
    });
  } else if (statusOf(error) === 503) {
    addToast({
      type: 'error',
      title: 'Dictation unavailable',
      description: 'This server has no transcription provider.',
      ...recording,
    });
  } else {
    notifyError('dictation', error, "Couldn't transcribe your speech", recording);
  }
}
