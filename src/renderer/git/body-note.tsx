import type { ReactNode } from 'react';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';

/** In place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** While a file's diff is on its way. Quick work shows nothing, and moves what is below only once. */
export const LoadingBody = () =>
  useDeferredLoading(true) && (
    <div role="status" aria-label="Loading" className="flex justify-center py-2">
      <Spinner />
    </div>
  );
