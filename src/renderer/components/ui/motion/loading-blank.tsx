import { Spinner } from '../controls/spinner';

/** In the middle of what is about to be filled. Quick work shows nothing. */
export const LoadingBlank = () => (
  <div role="status" aria-label="Loading" className="loading-appear flex h-full grow items-center justify-center">
    <Spinner size={20} />
  </div>
);
