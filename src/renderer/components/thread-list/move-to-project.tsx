import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { FolderInput } from 'lucide-react';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { useSidebarOrderedProjectsSnapshot } from '../../store/sidebar/ordered-projects';
import { ProjectSelector } from '../project-selector';
import type { ContextMenuItem } from '../ui/menus/context-menu';

/** Moves something to a project, or out of its project if the id is null. */
type Move = (projectId: string | null) => void;

/** Returns the menu item that moves these threads to a project, or nothing while there are no projects. */
export function moveToProject(
  threadIds: readonly string[],
  projects: readonly VProject[],
  move: Move = (projectId) => void useStore.getState().bulkChangeThreadProject(threadIds, projectId),
): ContextMenuItem[] {
  if (projects.length === 0) return [];
  return [
    {
      label: threadIds.length > 1 ? `Move ${threadIds.length} to project` : 'Move to project',
      icon: <FolderInput size={15} />,
      submenuWidth: 220,
      submenuContent: (close) => <Projects {...{ threadIds, move, close }} />,
    },
  ];
}

interface ProjectsProps {
  threadIds: readonly string[];
  move: Move;
  close(): void;
}

function Projects({ threadIds, move, close }: ProjectsProps) {
  const projects = useSidebarOrderedProjectsSnapshot();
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
