import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { FolderInput } from 'lucide-react';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useSidebarOrderedProjects } from '../../store/sidebar/ordered-projects';
import { ProjectSelector } from '../project-selector';
import type { ContextMenuItem } from '../ui/menus/context-menu';

interface MoveOptions {
  /** The projects in the order in which they are shown. Without them, it is the sidebar's. */
  projects?: readonly VProject[];
  /** Moves the threads to a project, or out of their project if the id is null. */
  move?(projectId: string | null): void;
}

/** Returns the menu item that moves these threads to a project, or nothing while there are no projects. */
export function moveToProject(threadIds: readonly string[], options?: MoveOptions): ContextMenuItem[] {
  if (vornStore().getState().projects.length === 0) return [];
  return [
    {
      label: threadIds.length > 1 ? `Move ${threadIds.length} to project` : 'Move to project',
      icon: <FolderInput size={15} />,
      submenuWidth: 220,
      submenuContent: (close) => <Projects {...{ threadIds, close, ...options }} />,
    },
  ];
}

interface ProjectsProps extends MoveOptions {
  threadIds: readonly string[];
  close(): void;
}

function Projects({ threadIds, close, ...options }: ProjectsProps) {
  const sorted = useSidebarOrderedProjects();
  const { projects = sorted, move = (id) => void useStore.getState().bulkChangeThreadProject(threadIds, id) } = options;
  /** The project of all the threads. Undefined when they have different ones. */
  const projectId = useVornStore((state) => {
    const [first, ...others] = new Set(threadIds.map((id) => findThreadById(state, id)?.projectId ?? null));
    return others.length > 0 ? undefined : first;
  });
  return (
    <ProjectSelector
      projects={projects}
      selectedProject={projectId === undefined ? undefined : (projects.find(({ id }) => id === projectId) ?? null)}
      onSelectProject={(project) => move(project?.id ?? null)}
      onClose={close}
    />
  );
}
