import {
  ChevronLeft,
  ChevronRight,
  CodeXml,
  FileText,
  FolderOpen,
  type LucideIcon,
  RefreshCw,
  TriangleAlert,
} from 'lucide-react';
import type { MouseEvent } from 'react';
import { flushSync } from 'react-dom';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { useDeferredLoading } from '../components/ui/motion/loading';
import { PathNavigator } from '../git/path-navigator';
import { useStore } from '../store/app-store';
import { selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { type EditState, editWarning } from './edit-state';
import type { OpenDialog } from './file-dialogs';

/** Files that change often are read anew all the time, which is nobody's concern. */
const SLOW_MS = 500;

interface FileHeaderProps {
  threadId: string;
  tabId: string;
  path: string;
  deviceId: string | null;
  kind: 'file' | 'directory';
  sessionKey: string;
  edit: EditState;
  /** Null for what isn't markdown. */
  isRendered: boolean | null;
  onRender(): void;
  /** What shows is being read anew. */
  isRefreshing: boolean;
  onRefresh(): void;
  onExplain(dialog: OpenDialog): void;
}

export function FileHeader({
  threadId,
  tabId,
  path,
  deviceId,
  kind,
  sessionKey,
  edit,
  isRendered,
  onRender,
  isRefreshing,
  onRefresh,
  onExplain,
}: FileHeaderProps) {
  const tab = useStore((state) => selectSidePanelForThread(state, threadId).tabs.find(({ id }) => id === tabId));
  const isConflicted = useStore((state) => Object.hasOwn(state.conflictedFileKeys, sessionKey));
  const step = (direction: 'back' | 'forward', { currentTarget: button }: MouseEvent) => {
    const panel = button.closest('[role=tabpanel]');
    flushSync(() => useStore.getState().sidePanelTabHistoryStep(threadId, tabId, direction));
    // Each path has a header of its own, and who steps by keyboard goes on there.
    const find = (label: string) => panel?.querySelector<HTMLElement>(`button[aria-label="${label}"]:enabled`);
    const [same, other] = direction === 'back' ? ['Back', 'Forward'] : ['Forward', 'Back'];
    if (!button.isConnected) (find(same) ?? find(other))?.focus();
  };
  const warning = editWarning(edit);
  const isSlow = useDeferredLoading(isRefreshing, SLOW_MS);
  return (
    <div className="border-line-faint h-band @container flex shrink-0 items-center gap-0.5 border-b px-2">
      <HeaderButton
        icon={ChevronLeft}
        label="Back"
        disabled={!tab?.back?.length}
        onClick={(event) => step('back', event)}
      />
      <HeaderButton
        icon={ChevronRight}
        label="Forward"
        disabled={!tab?.forward?.length}
        givesWay={!tab?.forward?.length}
        onClick={(event) => step('forward', event)}
      />
      <HeaderButton
        icon={RefreshCw}
        label={deviceId === null ? 'Reload from disk' : 'Refresh'}
        iconClassName={isSlow ? 'animate-spin' : ''}
        onClick={onRefresh}
      />
      <PathNavigator {...{ threadId, tabId, path, deviceId, kind }} missing={edit.isMissing} />
      {warning && (
        <HeaderButton icon={TriangleAlert} label={warning} tone="warning" onClick={() => onExplain('warning')} />
      )}
      {isConflicted && !edit.isMissing && !edit.isStranded && (
        <Tooltip message="Conflict detected · Saving may overwrite changes" placement="below">
          <span
            role="img"
            aria-label="Conflict detected"
            className="text-warning-ink flex size-7 items-center justify-center"
          >
            <TriangleAlert size={14} />
          </span>
        </Tooltip>
      )}
      {edit.isMissing && (
        <HeaderButton icon={TriangleAlert} label="File not found" tone="error" onClick={() => onExplain('missing')} />
      )}
      {isRendered !== null && (
        <HeaderButton
          icon={isRendered ? CodeXml : FileText}
          label={isRendered ? 'Show source' : 'Show rendered'}
          onClick={onRender}
        />
      )}
      {deviceId === null && kind === 'file' && (
        <HeaderButton
          icon={FolderOpen}
          label="Show in folder"
          givesWay
          onClick={() => void desktopBridge.showItemInFolder(path)}
        />
      )}
    </div>
  );
}

const TONES = { plain: '', warning: 'text-warning-ink!', error: 'text-error-ink!' };

interface HeaderButtonProps {
  icon: LucideIcon;
  label: string;
  tone?: keyof typeof TONES;
  disabled?: boolean;
  iconClassName?: string;
  /** To the path, in a narrow panel. */
  givesWay?: boolean;
  onClick(event: MouseEvent): void;
}

const HeaderButton = ({ label, tone = 'plain', givesWay = false, ...button }: HeaderButtonProps) => (
  <Tooltip message={label} placement="below">
    <IconButton aria-label={label} className={`${TONES[tone]} ${givesWay ? '@max-[320px]:hidden' : ''}`} {...button} />
  </Tooltip>
);
