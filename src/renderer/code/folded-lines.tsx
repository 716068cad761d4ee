import { counted } from '@vorn/client-core/text/counted';
import { ChevronsUpDown } from 'lucide-react';

// The unchanged lines that a diff leaves out.

/** How many unchanged lines stand around a change. */
export const CONTEXT_LINES = 4;
/** Fewer unchanged lines than this are never left out. */
export const LEAST_FOLDED_LINES = 2;

export interface DiffGap {
  line: number;
  hidden: number;
}

/** What stands in their place: a bar without words, their number, or a button that shows them. */
export type GapLook = 'bar' | 'count' | ((gap: DiffGap) => void);

/** The height of a gap with the space around it. */
export const BAR_PX = 12;
export const GAP_PX = 32;

export function Gap({ gap, look }: { gap: DiffGap; look: GapLook }) {
  if (look === 'bar') return <div className="diff-gap bg-primary/6 my-1 h-1" />;
  // The gutter is measured in letters of the code.
  const room = 'diff-gap bg-primary/6 text-dim my-1 block h-6 w-full pl-(--gutter) text-left';
  const label = <span className="font-ui">{counted(gap.hidden, 'unmodified line')}</span>;
  if (look === 'count') return <div className={`${room} leading-6`}>{label}</div>;
  return (
    <button
      type="button"
      onClick={() => look(gap)}
      className={`${room} hover:bg-primary/12 hover:text-highlight relative focus-visible:-outline-offset-2`}
    >
      <ChevronsUpDown size={12} className="absolute top-1.5 right-[calc(100%-var(--gutter)+2ch)]" />
      {label}
    </button>
  );
}
