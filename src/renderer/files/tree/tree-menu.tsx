import { isRasterImagePath } from '@vorn/gateway-api/mime-types';
import type { DetectedEditor } from '@vorn/shared/bridge';
import { CodeXml, ExternalLink, FilePlus, FolderOpen, FolderPlus, Image, Pencil, Trash2 } from 'lucide-react';
import type { ContextMenuItem } from '../../components/ui/menus/context-menu';
import { parentDirOf, type TreeEntryRow } from '../../store/files/tree-controller';

export interface TreeActions {
  openInBackground(row: TreeEntryRow): void;
  newFile(folder: string): void;
  newFolder(row: TreeEntryRow | null): void;
  rename(row: TreeEntryRow): void;
  remove(row: TreeEntryRow): void;
}

interface TreeRights {
  /** The files are on this machine. */
  isLocal: boolean;
  canWrite: boolean;
  editors: readonly DetectedEditor[];
}

const ICON_PX = 15;

/** Returns the context menu of an entry, or of the tree itself if `row` is null. */
export function treeMenu(
  row: TreeEntryRow | null,
  path: string,
  { isLocal, canWrite, editors }: TreeRights,
  actions: TreeActions,
): ContextMenuItem[] {
  const items: ContextMenuItem[] = [];
  const isKnown = row !== null && row.kind !== 'other';
  if (isKnown) {
    items.push({
      label: 'Open in new tab',
      icon: <ExternalLink size={ICON_PX} />,
      onClick: () => actions.openInBackground(row),
    });
  }
  if (isLocal && row?.kind === 'file') items.push(...openElsewhere(path, editors));
  if (isLocal) {
    items.push({
      label: 'Show in folder',
      icon: <FolderOpen size={ICON_PX} />,
      onClick: () => void desktopBridge.showItemInFolder(path),
    });
  }
  if (!canWrite) return items;
  const folder = row?.kind === 'directory' ? row.path : parentDirOf(row?.path ?? '');
  items.push(
    { label: 'New file', icon: <FilePlus size={ICON_PX} />, onClick: () => actions.newFile(folder) },
    { label: 'New folder', icon: <FolderPlus size={ICON_PX} />, onClick: () => actions.newFolder(row) },
  );
  if (isKnown) {
    items.push(
      { label: 'Rename', icon: <Pencil size={ICON_PX} />, onClick: () => actions.rename(row) },
      { label: 'Delete', icon: <Trash2 size={ICON_PX} />, danger: true, onClick: () => actions.remove(row) },
    );
  }
  return items;
}

function openElsewhere(path: string, editors: readonly DetectedEditor[]): ContextMenuItem[] {
  if (isRasterImagePath(path)) {
    const label = desktopBridge.platform === 'darwin' ? 'Open in Preview' : 'Open in image viewer';
    return [{ label, icon: <Image size={ICON_PX} />, onClick: () => void desktopBridge.openInPreview(path) }];
  }
  return editors.map(({ id, name }) => ({
    label: `Open in ${name}`,
    icon: <CodeXml size={ICON_PX} />,
    onClick: () => void desktopBridge.openInEditor(id, path),
  }));
}
