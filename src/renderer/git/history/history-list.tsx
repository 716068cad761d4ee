import { isSameData } from '@vorn/client-core/store/same-data';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { memo, useMemo, useRef, useState } from 'react';
import { Blank } from '../../components/ui/blank';
import { Spinner } from '../../components/ui/controls/spinner';
import { createKeptNames } from '../../components/ui/kept-names';
import { useDeferredLoading } from '../../components/ui/motion/loading';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { type GraphViewModel, SWIMLANE_HEIGHT } from './commit-graph';
import { CommitRow } from './commit-row';
import { HoverCard } from './hover-card';
import { useHoverCard } from './use-hover-card';

interface GitHistoryListProps {
  viewModels: readonly GraphViewModel[];
  hasMore: boolean;
  loadingMore: boolean;
  /** Stays the same function, or all rows are drawn anew. */
  onOpen(commit: GitLogCommit): void;
  onLoadMore(): void;
}

export function GitHistoryList({ viewModels, hasMore, loadingMore, onOpen, onLoadMore }: GitHistoryListProps) {
  const list = useRef<HTMLDivElement>(null);
  const card = useRef<HTMLDivElement>(null);
  const hover = useHoverCard(list, card);
  const hoverOid = hover?.row.dataset.oid;
  const isHovered = ({ commit }: GraphViewModel) => commit.oid === hoverOid;
  const hovered = viewModels.find(isHovered);
  const [nameParts] = useState(createKeptNames<string>);
  const parts = useMemo(() => {
    const cut = cutAt(viewModels, ({ commit }) => beginsPart(commit.oid));
    const names = nameParts(cut.map((rows) => rows.map(({ commit }) => commit.oid)));
    return cut.map((rows, index) => ({ name: names[index], rows }));
  }, [viewModels, nameParts]);
  const isSlow = useDeferredLoading(loadingMore);

  if (viewModels.length === 0) return <Blank>No commits yet.</Blank>;
  return (
    <div ref={list} className="py-1">
      {parts.map(({ name, rows }) => (
        <HistoryPart key={name} rows={rows} hoverOid={rows.some(isHovered) ? hoverOid : undefined} onOpen={onOpen} />
      ))}
      {hover?.isCardOpen && hovered && <HoverCard ref={card} row={hover.row} viewModel={hovered} />}
      {hasMore && (
        <button
          type="button"
          aria-disabled={loadingMore} // and keeps the focus
          onClick={() => loadingMore || onLoadMore()}
          className="text-normal text-dim hover:text-highlight h-tool-row duration-hover flex w-full items-center justify-center -outline-offset-2 transition-colors"
        >
          {isSlow ? <Spinner size={12} /> : 'Load More...'}
        </button>
      )}
    </div>
  );
}

interface HistoryPartProps {
  rows: readonly GraphViewModel[];
  hoverOid: string | undefined;
  onOpen(commit: GitLogCommit): void;
}

/** The browser skips those out of view. */
const HistoryPart = memo(
  ({ rows, hoverOid, onOpen }: HistoryPartProps) => (
    <div
      style={{ containIntrinsicHeight: `auto ${rows.length * SWIMLANE_HEIGHT}px` }}
      className="[content-visibility:auto]"
    >
      {rows.map((viewModel) => (
        <CommitRow
          key={viewModel.commit.oid}
          viewModel={viewModel}
          hovered={viewModel.commit.oid === hoverOid}
          onOpen={onOpen}
        />
      ))}
    </div>
  ),
  isSameData,
);
