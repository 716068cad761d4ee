import { ErrorCode, HttpError, isErrorCode, isTransientHttpError, statusOf } from '@vorn/gateway-api/http-error';
import { useState } from 'react';
import { isWriting } from '../../keys/focused';
import { useStore } from '../../store/app-store';
import { composerAtHand } from '../../store/composer/written';
import { holdWindowFor } from '../../store/leaving/awaited-saves';
import { currentRuntime } from '../../store/session/running-session';
import { createSessionTransport } from '../../store/session/session-transport';
import { rememberUser } from '../../store/sign-in/same-user';
import { MicrophoneDeniedError, startRecording } from './recording';
import { useHoldToDictate } from './use-hold-to-dictate';

interface DictationOptions {
  enabled: boolean;
  /** Puts the caret at the end of the text. */
  focus(): void;
}

/**
 * Dictation by holding Space in the composer's editor, which gets the returned handlers. The words join the draft, even if
 * the composer has gone meanwhile. Failures show as toasts.
 */
export function useComposerDictation(slot: string, { enabled, focus }: DictationOptions) {
  const [isSameUser] = useState(() => rememberUser(useStore.getState));
  return useHoldToDictate({
    enabled,
    startRecording,
    async transcribe(audio) {
      if (!currentRuntime() || !isSameUser()) throw signedOut();
      const transcript = createSessionTransport().transcribe(audio);
      void holdWindowFor(transcript);
      return transcript;
    },
    onTranscript(text) {
      if (!isSameUser()) return;
      const { inputDraft, setInputDraft } = useStore.getState();
      const place = composerAtHand(useStore.getState(), slot);
      setInputDraft(place, joinWords(inputDraft(place), text));
      if (!isWriting()) focus(); // who is writing elsewhere stays there
    },
    onError(error, retry) {
      // After the sign-in has run out, the recording waits for the user's return.
      if (isSameUser()) report(isErrorCode(error, ErrorCode.Unauthorized) ? signedOut() : error, retry);
    },
  });
}

const joinWords = (written: string, said: string) =>
  written.trim() === '' ? said : /\s$/.test(written) ? written + said : `${written} ${said}`;

const signedOut = () => new Error('Nobody is signed in.');

function report(error: unknown, retry?: () => void) {
  const { addToast, notifyError } = useStore.getState();
  const mayWorkLater = !(error instanceof HttpError) || isTransientHttpError(error);
  // The toast keeps the recording until it is dismissed.
  const recording =
    retry && mayWorkLater ? { actions: [{ label: 'Try again', onClick: retry }], holds: 'What you dictated' } : {};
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
