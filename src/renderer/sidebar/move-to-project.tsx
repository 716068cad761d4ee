import { ProjectSelector } from '../components/project-selector';
import { useSidebarOrderedProjectsSnapshot } from '../store/sidebar/ordered-projects';

interface MoveToProjectProps {
  projectId: string | null;
  /** Null removes the thread from its project. */
  onChoose(projectId: string | null): void;
  onClose(): void;
}

export function MoveToProject({ projectId, onChoose, onClose }: MoveToProjectProps) {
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
