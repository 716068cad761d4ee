import type { VProject } from '@vorn/gateway-api/projects';
import { CircleMinus, Plus, Settings } from 'lucide-react';
import { type PointerEvent, useDeferredValue, useRef, useState } from 'react';
import { PROJECT_DETAIL_WIDTH, ProjectDetails } from '../components/project-detail-content';
import { ProjectIcon } from '../components/project-icon';
import { useMenuClose } from '../components/ui/menus/menu-close';
import { MenuHeader, MenuRow } from '../components/ui/menus/menu-rows';
import { RichRow } from '../components/ui/menus/rich-row';
import { useDragReorder } from '../components/ui/scrolling/use-drag-reorder';
import { useStore } from '../store/app-store';
import { projectDisplayTitle } from '../store/sidebar/project-title';

/** The distance between rows, until it has been measured. */
const ROW_PITCH_PX = 26;
/** How many rows are drawn when the menu opens. More would block the page; the others follow. */
const FIRST_ROWS = 20;

interface ProjectMenuProps {
  /** In the order of the menu. */
  projects: readonly VProject[];
  selectedProject: VProject | null;
  onSelectProject(project: VProject | null): void;
  onNewProject(): void;
}

/** The rows of the project menu. A click opens a project, and dragging changes the order. */
export function ProjectMenu({ projects, selectedProject, onSelectProject, onNewProject }: ProjectMenuProps) {
  const { openPage } = useStore.getState();
  return (
    <>
      <MenuHeader>Projects</MenuHeader>
      <ProjectRows {...{ projects, selectedProject, onSelectProject }} />
      <MenuRow
        icon={<CircleMinus size={15} />}
        label="No project"
        isSelected={selectedProject === null}
        onClick={() => onSelectProject(null)}
      />
      <MenuHeader>Actions</MenuHeader>
      <MenuRow icon={<Plus size={15} />} label="New project" onClick={onNewProject} />
      {selectedProject && (
        <MenuRow
          icon={<Settings size={15} />}
          label="Project settings"
          onClick={() => openPage({ type: 'projectSettings', projectId: selectedProject.id })}
        />
      )}
    </>
  );
}

function ProjectRows({ projects, selectedProject, onSelectProject }: Omit<ProjectMenuProps, 'onNewProject'>) {
  const close = useMenuClose();
  const rows = useRef<HTMLDivElement>(null);
  const [itemSize, setItemSize] = useState(ROW_PITCH_PX);
  const press = (id: string, event: PointerEvent) => {
    const [first, second] = rows.current?.children ?? [];
    if (first && second) setItemSize(second.getBoundingClientRect().top - first.getBoundingClientRect().top);
    beginDrag(id, event);
  };

  const ids = projects.map(({ id }) => id);
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids,
    itemSize,
    axis: 'y',
    onReorder(id, targetId) {
      const target = ids.indexOf(targetId);
      if (!ids.includes(id) || target < 0) return;
      useStore.getState().setSidebarProjectOrder(ids.filter((other) => other !== id).toSpliced(target, 0, id));
    },
  });
  const isDragging = draggingId !== null;
  const drawn = useDeferredValue(projects.length, FIRST_ROWS);
  return (
    <div ref={rows}>
      {projects.slice(0, drawn).map((project) => (
        <div
          key={project.id}
          onPointerDown={(event) => press(project.id, event)}
          style={styleFor(project.id)}
          className={`relative ${project.id === draggingId ? 'opacity-60' : ''}`}
        >
          <RichRow
            icon={<ProjectIcon icon={project.icon} size={15} />}
            label={projectDisplayTitle(project)}
            labelFade
            isSelected={project.id === selectedProject?.id}
            hoverSuppressed={isDragging}
            detailContent={<ProjectDetails project={project} />}
            detailMinWidth={PROJECT_DETAIL_WIDTH}
            detailMaxWidth={PROJECT_DETAIL_WIDTH}
            onClick={() => {
              if (isDragging) return;
              close?.();
              onSelectProject(project);
            }}
          />
        </div>
      ))}
      {projects.length > drawn && (
        <div style={{ height: `calc(var(--spacing-button) * ${projects.length - drawn})` }} />
      )}
    </div>
  );
}
