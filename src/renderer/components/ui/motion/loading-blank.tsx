import { Spinner } from '../controls/spinner';
import { useDeferredLoading } from './loading';

/** Requests are repeated for up to a minute. Nobody waits that long for a mere spinner. */
const SLOW_MS = 10_000;

/** Returns what to say of loading that takes long. */
export const useSlowNote = (isLoading: boolean) =>
  useDeferredLoading(isLoading, SLOW_MS) && 'This takes longer than usual…';

/** A spinner in the middle of an area that is being loaded. It appears late, so that quick loading shows nothing. */
export function LoadingBlank() {
  const note = useSlowNote(true);
  return (
    <div role="status" aria-label="Loading" className="loading-appear flex h-full grow items-center justify-center">
      <div className="relative flex justify-center">
        <Spinner size={20} />
        {note && <p className="text-normal text-muted absolute top-full pt-2.5 whitespace-nowrap">{note}</p>}
      </div>
    </div>
  );
}
