import { SquarePen } from 'lucide-react';
import { type ReactNode, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { MissingThreads } from '../components/thread-list/missing-threads';
import { asOneClick } from '../components/ui/clicks/double-clicks';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { useMinute } from '../components/ui/use-minute';
import { useModHeld } from '../keys/mod-held';
import { modHotkey } from '../keys/mod-hotkey';
import { useHasWriter } from '../keys/use-has-writer';
import { useStore } from '../store/app-store';
import { NEW_WORKSPACE } from '../store/navigation/tab';
import { firstRows, keepNumbers, selectWorkspaceRows, type WorkspaceRow } from '../store/sidebar/workspace-rows';
import { useStoreView } from '../store/store-view';
import { MoreButton } from './more-button';
import { SectionHeader } from './section-header';
import { playSidebarThreadCascade } from './thread-cascade';
import { ThreadRows } from './thread-row';
import { useKeptFocus } from './use-kept-focus';

const WORKSPACE_PAGE_SIZE = 20;

/** The selected project's workspaces: pinned and recent ones. */
export function WorkspacesView() {
  const rows = useStoreView(selectWorkspaceRows);
  const { pinnedRows, recentRows } = rows;
  const projectId = useStore((state) => state.selectedProject?.id ?? null);
  const hotkeys = useHotkeys(projectId, firstRows(rows));
  const now = useMinute();
  const list = useRef<HTMLDivElement>(null);
  const shownProjectId = useRef(projectId);
  useLayoutEffect(() => {
    if (shownProjectId.current === projectId) return;
    shownProjectId.current = projectId;
    if (list.current) playSidebarThreadCascade(list.current);
  }, [projectId]);

  return (
    <div {...useKeptFocus()}>
      {pinnedRows.length > 0 && (
        <>
          <SectionHeader label="Pinned" />
          <ThreadRows label="Pinned" rows={pinnedRows} {...{ hotkeys, now }} />
        </>
      )}
      <SectionHeader
        label="Threads"
        action={
          <Tooltip message="New thread" hotkey={modHotkey('N')} placement="below">
            <IconButton
              icon={SquarePen}
              size="small"
              aria-label="New thread"
              onClick={asOneClick(() => useStore.getState().switchWorkspace(NEW_WORKSPACE))}
            />
          </Tooltip>
        }
      />
      <RecentThreads key={projectId} listRef={list} rows={recentRows} {...{ hotkeys, now }}>
        <MissingThreads className="h-row px-2">
          {recentRows.length === 0 && (
            <p className="text-medium text-faint h-row flex items-center px-2">
              {pinnedRows.length > 0 ? 'All threads pinned' : 'No threads yet'}
            </p>
          )}
        </MissingThreads>
      </RecentThreads>
    </div>
  );
}

const NO_HOTKEYS: ReadonlyMap<string, string> = new Map();

/** Returns the shortcuts to show, by workspace id. `first` are the project's first rows as they stand now. */
function useHotkeys(projectId: string | null, first: readonly WorkspaceRow[]): ReadonlyMap<string, string> {
  const isModHeld = useModHeld();
  const [shown, setShown] = useState<{ projectId: string | null; rows: readonly WorkspaceRow[] } | null>(null);
  if (isModHeld && shown?.projectId !== projectId) setShown({ projectId, rows: first });
  if (!isModHeld && shown) setShown(null);
  useLayoutEffect(() => shown?.rows && keepNumbers(shown.rows), [shown]);
  return useMemo(
    () => (shown ? new Map(shown.rows.map((row, index) => [idOfRow(row), modHotkey(`${index + 1}`)])) : NO_HOTKEYS),
    [shown],
  );
}

interface RecentThreadsProps {
  listRef: RefObject<HTMLDivElement | null>;
  rows: readonly WorkspaceRow[];
  hotkeys: ReadonlyMap<string, string>;
  now: Date;
  /** Stands below the rows. */
  children: ReactNode;
}

/** The latest workspaces. A button shows more. */
function RecentThreads({ listRef, rows, hotkeys, now, children }: RecentThreadsProps) {
  const [limit, setLimit] = useState(WORKSPACE_PAGE_SIZE);
  const [held, setHeld] = useState(rows);
  const hasWriter = useHasWriter(listRef, true); // of a title, whose row must not go beyond the limit
  if (!hasWriter && held !== rows) setHeld(rows);
  return (
    <div ref={listRef}>
      <ThreadRows label="Threads" rows={held.slice(0, limit)} {...{ hotkeys, now }} />
      {children}
      {rows.length > limit && <MoreButton onClick={() => setLimit(limit + WORKSPACE_PAGE_SIZE)} />}
    </div>
  );
}

const idOfRow = ({ workspaceId }: WorkspaceRow) => workspaceId;
