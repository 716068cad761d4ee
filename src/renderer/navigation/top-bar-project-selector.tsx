import { ChevronDown, CircleMinus } from 'lucide-react';
import { ProjectIcon } from '../components/project-icon';
import { KeyChip } from '../components/ui/controls/key-chip';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { Dropdown } from '../components/ui/menus/dropdown';
import { useModHeld } from '../keys/mod-held';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { useIsSidebarShown } from '../store/navigation/columns-slice';
import { useSidebarOrderedProjects } from '../store/sidebar/ordered-projects';
import { projectDisplayTitle } from '../store/sidebar/project-title';
import { NewProjectModal } from './new-project-modal';
import { ProjectMenu } from './project-menu';

/** A button with the selected project's name. It opens the menu of all projects. */
export function TopBarProjectSelector() {
  const projects = useSidebarOrderedProjects();
  const selectedProject = useStore((state) => state.selectedProject);
  const isMakingProject = useStore((state) => state.newProjectOpen);
  const { switchProject, setNewProjectOpen } = useStore.getState();
  return (
    <>
      <Dropdown align="left" menuWidth={220} trigger={(trigger) => <SelectedProject {...trigger} />}>
        <ProjectMenu
          projects={projects}
          selectedProject={selectedProject}
          onSelectProject={switchProject}
          onNewProject={() => setNewProjectOpen(true)}
        />
      </Dropdown>
      <NewProjectModal
        open={isMakingProject}
        onClose={() => setNewProjectOpen(false)}
        onCreated={(project) => switchProject(project)}
      />
    </>
  );
}

interface SelectedProjectProps {
  ref(element: HTMLElement | null): void;
  open: boolean;
  toggle(): void;
}

function SelectedProject({ ref, open, toggle }: SelectedProjectProps) {
  const project = useStore((state) => state.selectedProject);
  const isCollapsed = !useIsSidebarShown();
  const isModHeld = useModHeld();
  const title = project ? projectDisplayTitle(project) : 'No project';
  return (
    <button
      ref={ref}
      type="button"
      aria-label={`Project: ${title}`}
      aria-expanded={open}
      onClick={toggle}
      className={`group h-button text-medium text-highlight duration-hover hover:bg-surface-hover aria-expanded:bg-surface-active flex min-w-0 items-center gap-2 rounded-full font-medium transition-colors ${isCollapsed ? 'px-1.5' : 'px-2.5'}`}
    >
      <Tooltip message={title} placement="below" gap={10} disabled={!isCollapsed}>
        {project ? <ProjectIcon icon={project.icon} size={16} /> : <CircleMinus size={16} strokeWidth={1.5} />}
      </Tooltip>
      {!isCollapsed && (
        <>
          <span className="faded-line -mr-2">{title}</span>
          {isModHeld ? (
            <KeyChip>{modHotkey('`')}</KeyChip>
          ) : (
            <ChevronDown
              size={12}
              className="text-dim shrink-0 opacity-0 group-hover:opacity-100 group-aria-expanded:opacity-100"
            />
          )}
        </>
      )}
    </button>
  );
}
