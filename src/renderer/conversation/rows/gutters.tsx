import { createContext, type ReactNode, useContext } from 'react';
import { Tooltip } from '../../components/ui/hover-details/tooltip';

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

const SIDES = { left: 'right-full pr-7.5 items-end', right: 'left-full pl-7.5 items-start' };

interface RowGutterProps {
  side: keyof typeof SIDES;
  children: ReactNode;
}

/** A column beside a row. Its content stays in view while a tall row scrolls by. */
export const RowGutter = ({ side, children }: RowGutterProps) => (
  <div className={`absolute inset-y-0 hidden flex-col justify-end @min-[978px]/conversation:flex ${SIDES[side]}`}>
    <div
      className={`text-tiny text-dim sticky bottom-9 flex flex-col pb-0.75 leading-4 whitespace-nowrap tabular-nums select-none ${side === 'left' ? 'items-end' : ''}`}
    >
      {children}
    </div>
  </div>
);

export const RightGutter = ({ children }: { children: ReactNode }) => <RowGutter side="right">{children}</RowGutter>;

/** Shows when the user wrote a message. */
export const UserTimeGutter = ({ timestamp }: { timestamp: Date }) => (
  <RightGutter>
    {/* Aligns the time with the last line of the message, which has a border and some room below it. */}
    <div className="pb-1.75">
      <ClockTime at={timestamp} />
    </div>
  </RightGutter>
);

let formats: Record<'clock' | 'full', Intl.DateTimeFormat> | undefined;

/** Shows hours and minutes. The tooltip has the date and the seconds. */
export function ClockTime({ at }: { at: Date }) {
  formats ??= {
    clock: new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' }),
    full: new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'medium' }),
  };
  return (
    <Tooltip message={formats.full.format(at)} placement="right">
      <time dateTime={at.toISOString()}>{formats.clock.format(at)}</time>
    </Tooltip>
  );
}
