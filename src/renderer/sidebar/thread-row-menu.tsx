import { Archive, CircleDot, Pencil, Pin, PinOff } from 'lucide-react';
import { moveToProject } from '../components/thread-list/move-to-project';
import type { ContextMenuItem } from '../components/ui/menus/context-menu';
import { useStore } from '../store/app-store';
import type { SessionStore } from '../store/session/session-state';
import type { WorkspaceRow } from '../store/sidebar/workspace-rows';

interface ThreadRowMenuOptions {
  row: WorkspaceRow;
  isUnread: boolean;
  session: SessionStore;
  rename(): void;
  archive(): void;
}

/** Returns the items of a workspace's context menu. */
export function threadRowMenu({ row, isUnread, session, rename, archive }: ThreadRowMenuOptions): ContextMenuItem[] {
  const { thread, workspaceId, pinnedAt } = row;
  const { setWorkspacePinned, markThreadUnread } = session.getState();
  return [
    {
      label: pinnedAt ? 'Unpin' : 'Pin',
      icon: pinnedAt ? <PinOff size={15} /> : <Pin size={15} />,
      onClick: () => void setWorkspacePinned(workspaceId, !pinnedAt),
    },
    { label: 'Rename', icon: <Pencil size={15} />, onClick: rename },
    ...(isUnread
      ? []
      : [{ label: 'Mark as unread', icon: <CircleDot size={15} />, onClick: () => markThreadUnread(thread.id) }]),
    { divider: true },
    ...moveToProject([thread.id], {
      move: (projectId) => void useStore.getState().moveWorkspaceToProject(workspaceId, projectId),
    }),
    { label: 'Archive', icon: <Archive size={15} />, onClick: archive },
  ];
}
