import type { ReactNode } from 'react';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';

/** Stands in place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** What stands in place of a file's diff, whether its changes are committed or not. */
export const NO_DIFF = {
  binary: 'Binary file — no diff.',
  unreadable: "Couldn't load this diff.",
  noContent: 'No content changes.',
};

/** Says why a changed file has come without its patch. */
export const missingPatchNote = (entry: { patchOmitted: boolean } | undefined) =>
  entry?.patchOmitted ? 'Diff too large to display.' : 'No diff available.';

/** Shows that a file's diff is loading. A quick one shows nothing, so that the rows below move only once. */
export const LoadingBody = () =>
  useDeferredLoading(true) && (
    <div role="status" aria-label="Loading" className="flex justify-center py-2">
      <Spinner />
    </div>
  );
