import { createContext, type ReactNode, useContext } from 'react';

/** What stands beside the rows of a transcript. */
interface Gutters {
  /** Ratings and comments on answers. */
  hasFeedback: boolean;
  /** Ids, times and costs. */
  hasDebugInfo: boolean;
}

export const GuttersContext = createContext<Gutters>({ hasFeedback: false, hasDebugInfo: false });

export const useGutters = () => useContext(GuttersContext);

/**
 * Keeps room at both sides of the rows for the columns beside them. A window that is too narrow shows no columns, so
 * that the text keeps its width.
 */
export const GUTTER_ROOM = '@min-[978px]/conversation:-mx-21 @min-[978px]/conversation:px-21';

const SIDES = {
  // Without room, it still has a place, unseen at the row's edge: there stays a comment that somebody is writing.
  left: 'flex @min-[978px]/conversation:right-full pr-7.5 items-end @max-[978px]/conversation:invisible',
  right: 'hidden left-full pl-7.5 items-start @min-[978px]/conversation:flex',
};

interface RowGutterProps {
  side: keyof typeof SIDES;
  children: ReactNode;
}

/** A column beside a row. Its content stays in view while a tall row scrolls by. */
export const RowGutter = ({ side, children }: RowGutterProps) => (
  <div className={`absolute inset-y-0 flex-col justify-end ${SIDES[side]}`}>
    <div
      className={`text-tiny text-dim sticky bottom-9 flex flex-col pb-0.75 leading-4 whitespace-nowrap tabular-nums select-none ${side === 'left' ? 'items-end' : ''}`}
    >
      {children}
    </div>
  </div>
);
