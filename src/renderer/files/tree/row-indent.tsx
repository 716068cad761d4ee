/** One guide for each level, under the chevron of its folder. They show while the pointer is over a `group/tree`. */
export function RowIndent({ depth }: { depth: number }) {
  if (depth === 0) return null;
  return (
    <span aria-hidden="true" className="-mr-1.5 flex h-full shrink-0">
      {Array.from({ length: depth }, (_, level) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a level is its place
          key={level}
          className="border-line h-full w-4 translate-x-2 border-l opacity-0 transition-opacity duration-150 group-hover/tree:opacity-75"
        />
      ))}
    </span>
  );
}
