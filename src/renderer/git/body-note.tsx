import type { ReactNode } from 'react';
import { Blank } from '../components/ui/blank';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';

/** Stands in place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** Fills a view that has nothing to show, and says why. */
export const CenterNote = ({ children }: { children: ReactNode }) => (
  <Blank>
    <p className="text-small text-dim">{children}</p>
  </Blank>
);

/** Shows that a file's diff is loading. A quick one shows nothing, so that the rows below move only once. */
export const LoadingBody = () =>
  useDeferredLoading(true) && (
    <div role="status" aria-label="Loading" className="flex justify-center py-2">
      <Spinner />
    </div>
  );
