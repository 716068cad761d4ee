import { ErrorCode, HttpError, isErrorCode, isTransientHttpError, statusOf } from '@vorn/gateway-api/http-error';
import { useState } from 'react';
import { useStore } from '../../store/app-store';
import { holdWindowFor } from '../../store/leaving/awaited-saves';
import { currentRuntime } from '../../store/session/running-session';
import { createSessionTransport } from '../../store/session/session-transport';
import { rememberUser } from '../../store/sign-in/same-user';
import { MicrophoneDeniedError, startRecording } from './recording';
import { useHoldToDictate } from './use-hold-to-dictate';

interface DictationOptions {
  enabled: boolean;
  /** May be called after the composer has gone, but never after the user has signed out. */
  onTranscript(text: string): void;
}

/** Dictation by holding Space in the composer's editor, which gets the returned handlers. Failures show as toasts. */
export function useComposerDictation({ enabled, onTranscript }: DictationOptions) {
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
      if (isSameUser()) onTranscript(text);
    },
    onError(error, retry) {
      // After the sign-in has run out, the recording waits for the user's return.
      if (isSameUser()) report(isErrorCode(error, ErrorCode.Unauthorized) ? signedOut() : error, retry);
    },
  });
}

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
