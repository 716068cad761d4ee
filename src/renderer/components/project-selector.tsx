import type { VProject } from '@vorn/gateway-api/projects';
import { CircleMinus } from 'lucide-react';
import type { ReactNode } from 'react';
import { projectDisplayTitle } from '../store/sidebar/project-title';
import { PROJECT_DETAIL_WIDTH, ProjectDetails } from './project-detail-content';
import { ProjectIcon } from './project-icon';
import { useMenuClose } from './ui/menus/menu-close';
import { MenuButton } from './ui/menus/menu-rows';
import { RichRow } from './ui/menus/rich-row';
import { SearchableMenuList } from './ui/menus/searchable-menu-list';

interface ProjectSelectorProps {
  /** The projects in the order in which they are shown. */
  projects: readonly VProject[];
  /** The ticked project. Null ticks "no project", and undefined ticks nothing. */
  selectedProject?: VProject | null;
  onSelectProject(project: VProject | null): void;
  getDisplayTitle?(project: VProject): string;
  /** There is a search field only for more projects than this. */
  searchThreshold?: number;
  /** The largest height of the list of projects, in pixels. */
  maxHeight?: number;
  /** Closes the menu, instead of the enclosing menu's own function. */
  onClose?(): void;
  noProjectLabel?: string;
  noProjectIcon?: ReactNode;
  /** For menus in which several projects can be ticked. An empty set ticks "no project". Replaces `selectedProject`. */
  selectedProjectIds?: ReadonlySet<string>;
  closeOnSelect?: boolean;
}

/** The rows of a menu that chooses a project. */
export function ProjectSelector({
  projects,
  selectedProject,
  onSelectProject,
  getDisplayTitle = projectDisplayTitle,
  searchThreshold,
  maxHeight,
  onClose,
  noProjectLabel = 'No project',
  noProjectIcon = <CircleMinus size={15} />,
  selectedProjectIds,
  closeOnSelect = true,
}: ProjectSelectorProps) {
  const closeMenu = useMenuClose();
  const choose = (project: VProject | null) => {
    onSelectProject(project);
    if (closeOnSelect) (onClose ?? closeMenu)?.();
  };
  const isSelected = ({ id }: VProject) => selectedProjectIds?.has(id) ?? id === selectedProject?.id;
  const isNoneSelected = selectedProjectIds ? selectedProjectIds.size === 0 : selectedProject === null;
  return (
    <SearchableMenuList<VProject>
      items={projects}
      getId={({ id }) => id}
      getLabel={getDisplayTitle}
      searchThreshold={searchThreshold}
      maxHeight={maxHeight}
      searchPlaceholder="Search projects..."
      emptyMessage="No projects found"
      onActivateItem={choose}
      renderItem={(project, state) => (
        <RichRow
          {...state}
          icon={<ProjectIcon icon={project.icon} size={15} />}
          label={getDisplayTitle(project)}
          labelFade
          isSelected={isSelected(project)}
          detailContent={<ProjectDetails project={project} />}
          detailMinWidth={PROJECT_DETAIL_WIDTH}
          detailMaxWidth={PROJECT_DETAIL_WIDTH}
          onClick={() => choose(project)}
        />
      )}
      footerRow={{
        onActivate: () => choose(null),
        render: (state) => (
          <MenuButton
            {...state}
            icon={noProjectIcon}
            label={noProjectLabel}
            isSelected={isNoneSelected}
            onClick={() => choose(null)}
          />
        ),
      }}
    />
  );
}
