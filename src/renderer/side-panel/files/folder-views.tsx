import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { FolderTree, GitBranch, GitCommitHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import { KeptLayer, useLatestActive } from '../../components/ui/kept-layers';
import { HeaderButton } from '../../files/header-button';
import { GitChangesView } from '../../git/changes/changes-view';
import { GitHistoryBody } from '../../git/history/history-view';
import { vornStore } from '../../store/session/running-session';
import type { OverviewView } from '../../store/side-panel/side-panel-slice';
import { EmptySegment } from '../overview/empty-segment';

/** What is on show for a folder: its files, or the changes or history of its repository. */
export type FolderView = OverviewView['topView'];

const VIEWS = {
  files: { label: 'Files', icon: FolderTree, next: 'changes' },
  changes: { label: 'Changes', icon: GitBranch, next: 'history' },
  history: { label: 'History', icon: GitCommitHorizontal, next: 'files' },
} as const satisfies Record<FolderView, object>;

interface FolderViewSwitchProps {
  view: FolderView;
  onSwitch(view: FolderView): void;
}

/** A button that leads to the next view, and has its name. */
export function FolderViewSwitch({ view, onSwitch }: FolderViewSwitchProps) {
  const { next } = VIEWS[view];
  const { label, icon } = VIEWS[next];
  return (
    <HeaderButton
      icon={icon}
      label={label}
      variant={view === 'files' ? 'ghost' : 'active'}
      onClick={() => onSwitch(next)}
    />
  );
}

/** Reads the changes or the history again. */
export function refreshRepository(view: Exclude<FolderView, 'files'>, target: GitTarget): Promise<void> {
  const { refreshGitChanges, refreshGitLog } = vornStore().getState();
  return view === 'changes' ? refreshGitChanges(target) : refreshGitLog(target);
}

interface FolderViewsProps {
  threadId: string;
  view: FolderView;
  /** Null for a folder of this machine while the machine has no id. */
  target: GitTarget | null;
  /** The folder's files. */
  children: ReactNode;
}

/** Shows one of a folder's views. Those that were opened before stay mounted, and keep their scroll positions. */
export function FolderViews({ threadId, view, target, children }: FolderViewsProps) {
  const opened = useLatestActive(view, Object.keys(VIEWS).length);
  const contents = {
    files: children,
    changes: target ? (
      // The first file's row sticks to the top and covers this much.
      <div className="flex h-full scroll-pt-[33px] flex-col overflow-y-auto">
        <GitChangesView target={target} />
      </div>
    ) : (
      NO_WORKDIR
    ),
    history: target ? <GitHistoryBody threadId={threadId} target={target} /> : NO_WORKDIR,
  };
  return (
    <div className="relative min-h-0 grow">
      {(['files', 'changes', 'history'] as const)
        .filter((one) => opened.includes(one))
        .map((one) => (
          <KeptLayer key={one} isActive={one === view}>
            <div className="flex h-full flex-col">{contents[one]}</div>
          </KeptLayer>
        ))}
    </div>
  );
}

export const NO_WORKDIR = <EmptySegment label="No workdir." isKnown />;
