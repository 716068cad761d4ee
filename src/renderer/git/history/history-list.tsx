import { isSameData } from '@vorn/client-core/store/same-data';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { memo, useMemo, useRef, useState } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { createKeptNames } from '../../components/ui/kept-names';
import { quickToDraw } from '../../components/ui/quick-text';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { CenterNote } from '../unreadable-repository';
import { type GraphViewModel, SWIMLANE_HEIGHT } from './commit-graph';
import { CommitRow } from './commit-row';
import { HoverCard, useHoveredRow } from './hover-card';

interface GitHistoryListProps {
  viewModels: readonly GraphViewModel[];
  hasMore: boolean;
  loadingMore: boolean;
  /** Must stay the same function, or all rows are rendered again. */
  onOpen(commit: GitLogCommit): void;
  onLoadMore(): void;
}

export function GitHistoryList({ viewModels, hasMore, loadingMore, onOpen, onLoadMore }: GitHistoryListProps) {
  const list = useRef<HTMLDivElement>(null);
  const card = useRef<HTMLDivElement>(null);
  const hover = useHoveredRow(list, card);
  const hoverOid = hover?.row.dataset.oid;
  const isHovered = ({ commit }: GraphViewModel) => commit.oid === hoverOid;
  const hovered = viewModels.find(isHovered);
  const [nameParts] = useState(createKeptNames<string>);
  const parts = useMemo(() => {
    const cut = cutAt(viewModels, ({ commit }) => beginsPart(commit.oid));
    const names = nameParts(cut.map((rows) => rows.map(({ commit }) => commit.oid)));
    return cut.map((rows, index) => ({ name: names[index], rows }));
  }, [viewModels, nameParts]);

  if (viewModels.length === 0) return <CenterNote>No commits yet.</CenterNote>;
  return (
    <div ref={list} className="py-1">
      {parts.map(({ name, rows }) => (
        <HistoryPart key={name} rows={rows} hoverOid={rows.some(isHovered) ? hoverOid : undefined} onOpen={onOpen} />
      ))}
      {hover?.isCardOpen && hovered && <HoverCard ref={card} row={hover.row} viewModel={hovered} />}
      {hasMore && (
        <button
          type="button"
          aria-label="Load More..."
          aria-disabled={loadingMore} // unlike `disabled`, this keeps the focus
          onClick={() => loadingMore || onLoadMore()}
          className="text-normal text-dim hover:text-highlight h-tool-row duration-hover flex w-full items-center justify-center -outline-offset-2 transition-colors"
        >
          {loadingMore ? <Spinner size={12} /> : 'Load More...'}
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

/** Some rows of the list. There may be thousands, so most are drawn only when they come near the view. */
const HistoryPart = memo(function HistoryPart({ rows, hoverOid, onOpen }: HistoryPartProps) {
  const [part, drawn] = useDrawnPart();
  return (
    <div ref={part} style={{ height: rows.length * SWIMLANE_HEIGHT }} className="[content-visibility:auto]">
      {drawn !== 'nothing' &&
        rows.map((viewModel) => {
          const { oid, subject, authorName } = viewModel.commit;
          return drawn === 'names' ? (
            <p key={oid} className="h-tool-row truncate">
              {quickToDraw(subject)} {authorName}
            </p>
          ) : (
            <CommitRow key={oid} viewModel={viewModel} hovered={oid === hoverOid} onOpen={onOpen} />
          );
        })}
    </div>
  );
}, isSameData);
