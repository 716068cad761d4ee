import { Spinner } from '../controls/spinner';
import { useDeferredLoading } from './loading';

/** Requests are repeated for up to a minute. Nobody waits that long for a mere spinner. */
const SLOW_MS = 10_000;

/** A spinner in the middle of an area that is being loaded. It appears late, so that quick loading shows nothing. */
export function LoadingBlank() {
  const isSlow = useDeferredLoading(true, SLOW_MS);
  return (
    <div role="status" aria-label="Loading" className="loading-appear flex h-full grow items-center justify-center">
      <div className="relative flex justify-center">
        <Spinner size={20} />
        {isSlow && (
          <p className="text-normal text-muted absolute top-full pt-2.5 whitespace-nowrap">
            This takes longer than usual…
          </p>
        )}
      </div>
    </div>
  );
}
