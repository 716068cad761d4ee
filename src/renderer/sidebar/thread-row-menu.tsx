import { Archive, CircleDot, FolderInput, Pencil, Pin, PinOff } from 'lucide-react';
import { ProjectSelector } from '../components/project-selector';
import type { ContextMenuItem } from '../components/ui/menus/context-menu';
import { useStore } from '../store/app-store';
import type { SessionStore } from '../store/session/session-state';
import { useSidebarOrderedProjectsSnapshot } from '../store/sidebar/ordered-projects';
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
  const { projects, setWorkspacePinned, markThreadUnread } = session.getState();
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
    ...(projects.length === 0
      ? []
      : [
          {
            label: 'Move to project',
            icon: <FolderInput size={15} />,
            submenuWidth: 220,
            submenuContent: (close: () => void) => (
              <MoveToProject
                projectId={thread.projectId}
                onChoose={(projectId) => void useStore.getState().moveWorkspaceToProject(workspaceId, projectId)}
                onClose={close}
              />
            ),
          },
        ]),
    { label: 'Archive', icon: <Archive size={15} />, onClick: archive },
  ];
}

interface MoveToProjectProps {
  projectId: string | null;
  /** Null removes the thread from its project. */
  onChoose(projectId: string | null): void;
  onClose(): void;
}

function MoveToProject({ projectId, onChoose, onClose }: MoveToProjectProps) {
  const projects = useSidebarOrderedProjectsSnapshot();
  return (
    <ProjectSelector
      projects={projects}
      selectedProject={projects.find(({ id }) => id === projectId) ?? null}
      onSelectProject={(project) => onChoose(project?.id ?? null)}
      onClose={onClose}
    />
  );
}
