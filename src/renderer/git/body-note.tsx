import type { ReactNode } from 'react';
import { LoadingBlank } from '../components/ui/motion/loading-blank';

/** In place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** While a file's diff is on its way. Quick work shows nothing. */
export const LoadingBody = () => (
  <div className="py-2">
    <LoadingBlank />
  </div>
);
