import { type GitTarget, selectGitLogForTarget } from '@vorn/client-core/devices/git-slice';
import { isSameData } from '@vorn/client-core/store/same-data';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { createKeptNames } from '../../components/ui/kept-names';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { quickToDraw } from '../../components/ui/quick-text';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { CenterNote, UNREADABLE } from '../unreadable-repository';
import { useRepositoryRefresh } from '../use-git-changes-refresh';
import { assignTipRoles, type GraphViewModel, SWIMLANE_HEIGHT, toGraphViewModels } from './commit-graph';
import { CommitRow } from './commit-row';
import { HoverCard, useHoveredRow } from './hover-card';

const UNAVAILABLE_NOTES = {
  'git-unavailable': UNREADABLE.noGit,
  unsupported: "This device's Vorn version doesn't support commit history yet.",
  offline: UNREADABLE.offline,
};

interface GitHistoryBodyProps {
  /** The thread whose side panel shows the commits that are opened. */
  threadId: string;
  target: GitTarget;
}

/** Lists the commits of a repository. Fills its container, and scrolls in it. */
export function GitHistoryBody({ threadId, target: { deviceId, workdir } }: GitHistoryBodyProps) {
  const target = useMemo(() => ({ deviceId, workdir }), [deviceId, workdir]);
  useRepositoryRefresh(target, 'refreshGitLog');
  const status = useVornStore((state) => selectGitLogForTarget(state, target));
  const loadMoreGitLog = useVornStore((state) => state.loadMoreGitLog);
  const log = status?.kind === 'ready' ? status.data : null;
  const viewModels = useMemo(() => log && toGraphViewModels(log.commits, assignTipRoles(log.tips)), [log]);
  const open = useCallback(
    ({ oid }: GitLogCommit) => {
      const content = { kind: 'gitCommit', deviceId, path: workdir, oid } as const;
      useStore.getState().openSidePanelTab(threadId, content, oid.slice(0, 7));
    },
    [threadId, deviceId, workdir],
  );

  if (!status) return <LoadingBlank />;
  switch (status.kind) {
    case 'not-a-repo':
      return <CenterNote>{UNREADABLE.noRepository}</CenterNote>;
    case 'unavailable':
      return <CenterNote>{UNAVAILABLE_NOTES[status.reason]}</CenterNote>;
    case 'error':
      return <CenterNote>Couldn't load history — refresh to try again.</CenterNote>;
    case 'ready':
      return (
        <div className="h-full overflow-y-auto">
          <GitHistoryList
            viewModels={viewModels ?? []}
            hasMore={status.data.nextCursor !== null}
            loadingMore={status.loadingMore}
            onOpen={open}
            onLoadMore={() => void loadMoreGitLog(target)}
          />
        </div>
      );
  }
}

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
