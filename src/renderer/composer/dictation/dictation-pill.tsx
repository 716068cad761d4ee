/*
 * Shows nothing while dictation is idle, a pulsing dot with the hint to release Space while it
 * listens, and a spinner in the state that is left, transcription. `role="status"` marks the text
 * as a live region for screen readers.
 */
import { Spinner } from '../../components/ui/controls/spinner';
import type { DictationState } from './use-hold-to-dictate';

export function DictationPill({ state }: { state: DictationState }) {
  if (state === 'idle') return null;
  return (
    <span role="status" className="text-small text-muted flex min-w-0 items-center gap-1.5">
      {state === 'listening' ? (
        <>
          <span className="bg-error pulse size-1.5 shrink-0 rounded-full" />
          <span className="truncate">Listening… release Space to finish</span>
        </>
      ) : (
        <>
          <Spinner size={10} />
          Transcribing…
        </>
      )}
    </span>
  );
}
