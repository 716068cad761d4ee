/** The height of a row with ROW_LOOK. */
export const ROW_PX = 30;

/** The classes of a row in any tree of files. */
export const ROW_LOOK = 'h-tree-row rounded-medium text-normal flex w-full items-center gap-1.5 px-2 text-left';

export const LEVEL_PX = 16;

/** One guide for each level, under the chevron of its folder. They show while the pointer is over a `group/tree`. */
export function RowIndent({ depth }: { depth: number }) {
  if (depth === 0) return null;
  return (
    <span
      aria-hidden="true"
      style={{ width: depth * LEVEL_PX, backgroundSize: LEVEL_PX }}
      // One element, however deep: a tree has thousands of rows.
      className="-mr-1.5 h-full shrink-0 bg-[linear-gradient(to_right,transparent_8px,var(--color-line)_8px_9px,transparent_9px)] opacity-0 transition-opacity duration-150 group-hover/tree:opacity-75"
    />
  );
}
