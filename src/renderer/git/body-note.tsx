import type { ReactNode } from 'react';

/** In place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);
