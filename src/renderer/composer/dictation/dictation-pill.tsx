import { Spinner } from '../../components/ui/controls/spinner';
import type { Dictation } from '../../store/composer/composer-slice';

export function DictationPill({ state }: { state: Dictation }) {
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
