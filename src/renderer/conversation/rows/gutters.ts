import { createContext, useContext } from 'react';

/** What stands beside the rows of a transcript. */
interface Gutters {
  /** Ratings and comments on answers. */
  hasFeedback: boolean;
  /** Ids, times and costs. */
  hasDebugInfo: boolean;
}

export const GuttersContext = createContext<Gutters>({ hasFeedback: false, hasDebugInfo: false });

export const useGutters = () => useContext(GuttersContext);
