import { CodeXml, FileText, FolderOpen, TriangleAlert } from 'lucide-react';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import type { EditState } from '../../files/edit-state';
import type { OpenDialog } from '../../files/editor/file-dialogs';
import { HeaderButton } from '../../files/header-button';
import { goOnInHeader } from '../../files/keep-focus-in-header';
import { PathNavigator } from '../../files/paths/path-navigator';
import { RefreshButton } from '../../files/refresh-button';
import { StepButtons } from '../../files/step-buttons';
import { useStore } from '../../store/app-store';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { type FolderView, FolderViewSwitch } from './folder-views';

interface FileHeaderProps {
  threadId: string;
  tabId: string;
  path: string;
  deviceId: string | null;
  kind: 'file' | 'directory';
  sessionKey: string;
  edit: EditState;
  /** Whether markdown shows as formatted text. Null for other files. */
  isRendered: boolean | null;
  onRender(): void;
  /** The content is being read again. */
  isRefreshing: boolean;
  onRefresh(): Promise<void> | void;
  view: FolderView;
  /** Absent unless the path is a folder, which may belong to a repository. */
  onSwitchView?(view: FolderView): void;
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
  view,
  onSwitchView,
  onExplain,
}: FileHeaderProps) {
  const tab = useStore((state) => selectSidePanelForThread(state, threadId).tabs.find(({ id }) => id === tabId));
  const isConflicted = useStore((state) => Object.hasOwn(state.conflictedFileKeys, sessionKey));
  const step = (direction: 'back' | 'forward') =>
    goOnInHeader(() => useStore.getState().sidePanelTabHistoryStep(threadId, tabId, direction), true);
  const warning = editWarning(edit);
  return (
    <div
      data-path-header=""
      className="border-line-faint h-band @container flex shrink-0 items-center gap-0.5 border-b px-2"
    >
      <StepButtons hasBack={Boolean(tab?.back?.length)} hasForward={Boolean(tab?.forward?.length)} onStep={step} />
      <RefreshButton
        label={deviceId === null && view === 'files' ? 'Reload from disk' : 'Refresh'}
        isRefreshing={isRefreshing}
        onRefresh={onRefresh}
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
      {onSwitchView && <FolderViewSwitch view={view} onSwitch={onSwitchView} />}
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

const WARNINGS = {
  'bare-cr': "Can't edit — file contains bare carriage returns",
  mixed: "Can't edit — file contains mixed line endings",
  'not-utf8': "Can't edit — file is not valid UTF-8",
  'too-long': 'Too large to edit',
};

/** Returns what keeps the user from editing, or from saving what they have typed. */
export function editWarning({ obstacle, isMissing, isStranded, isOutgrown }: EditState): string | null {
  if (isMissing) return null;
  if (isStranded) return "Edits can't be saved";
  return obstacle || isOutgrown ? WARNINGS[obstacle ?? 'too-long'] : null;
}
