import { Spinner } from '../controls/spinner';

/** A spinner in the middle of an area that is being loaded. It appears late, so that quick loading shows nothing. */
export function LoadingBlank() {
  return (
    <div role="status" aria-label="Loading" className="loading-appear flex h-full grow items-center justify-center">
      <Spinner size={20} />
    </div>
  );
}
