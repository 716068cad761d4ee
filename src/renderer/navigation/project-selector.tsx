import { useStore } from '../store/app-store';
import { ProjectSelect } from '../workbench/controls';

/** The project whose threads the window shows. */
export function ProjectSelector() {
  const project = useStore((state) => state.selectedProject);
  const { switchProject } = useStore.getState();
  return <ProjectSelect name="Project" projectId={project?.id ?? null} onChange={switchProject} />;
}
