/**
 * Renders a heading with a count in a round badge beside it. A null count leaves the badge out,
 * while a zero is shown.
 */
interface CountedTitleProps {
  /** Null while it isn't known. */
  count: number | null;
  children: string;
}

export const CountedTitle = ({ count, children }: CountedTitleProps) => (
  <h3 className="text-medium text-highlight flex items-center gap-2 pb-2.5 font-medium">
    {children}
    {count !== null && (
      <span className="bg-surface-active text-small text-muted inline-flex h-[18px] min-w-[18px] items-center justify-center rounded-full px-1.5 font-normal tabular-nums">
        {count}
      </span>
    )}
  </h3>
);
