import { Spinner } from '../../components/ui/controls/spinner';
import type { DictationState } from './use-hold-to-dictate';

export function DictationPill({ state }: { state: DictationState }) {
  if (state === 'idle') return null;
  return (
    <span role="status" className="text-small text-muted flex items-center gap-1.5 whitespace-nowrap">
      {state === 'listening' ? (
        <>
          <span className="bg-error pulse size-1.5 rounded-full" />
          Listening… release Space to finish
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
