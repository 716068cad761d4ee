import type { ReactNode } from 'react';
import { Blank } from '../components/ui/blank';

/** What all views of a repository say when it can't be read. */
export const UNREADABLE = {
  noRepository: 'No git repository in this working directory.',
  noGit: 'Git is not available on this device.',
  offline: 'Device is offline — refresh to try again.',
};

/** Fills a view that has nothing to show, and says why. */
export const CenterNote = ({ children }: { children: ReactNode }) => (
  <Blank>
    <p className="text-small text-dim">{children}</p>
  </Blank>
);
