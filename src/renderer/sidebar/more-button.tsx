import { Ellipsis } from 'lucide-react';

/** The button at the end of a list that shows more of its rows. */
export const MoreButton = ({ onClick }: { onClick(): void }) => (
  <button
    type="button"
    onClick={onClick}
    className="rounded-medium text-medium text-dim h-row hover:bg-surface-hover hover:text-highlight duration-hover flex w-full items-center gap-2 px-2 -outline-offset-2 transition-colors"
  >
    <span className="flex w-4 shrink-0 justify-center">
      <Ellipsis size={18} className="shrink-0" />
    </span>
    More
  </button>
);
