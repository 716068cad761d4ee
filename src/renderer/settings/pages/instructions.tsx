import { Globe } from 'lucide-react';
import { useEffect, useState } from 'react';
import { ProjectIcon } from '../../components/project-icon';
import { ProjectSelector } from '../../components/project-selector';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useSidebarOrderedProjects } from '../../store/sidebar/ordered-projects';
import { projectDisplayTitle } from '../../store/sidebar/project-title';
import { ACCOUNT } from '../../store/unsaved-texts/text-place';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';
import { SectionHeader } from '../rows';
import { InstructionsArea } from './instructions-area';
import { instructionsOverCapMessage, saveInstructions } from './save-instructions';

export function AgentsMdContent() {
  const [scope, setScope] = useState(ACCOUNT);
  useEffect(() => {
    void vornStore().getState().fetchUserSettings();
    void vornStore().getState().fetchProjects();
  }, []);
  return (
    <>
      <SectionHeader title="Instructions" isFirst action={<ScopeMenu scope={scope} onChoose={setScope} />} />
      <Instructions key={scope} scope={scope} />
    </>
  );
}

interface ScopeMenuProps {
  /** The account, or the id of a project. */
  scope: string;
  onChoose(scope: string): void;
}

function ScopeMenu({ scope, onChoose }: ScopeMenuProps) {
  const projects = useSidebarOrderedProjects();
  const project = projects.find(({ id }) => id === scope);
  const isGlobal = scope === ACCOUNT;
  return (
    <Dropdown
      aria-label="Scope"
      triggerLabel={isGlobal ? 'Global' : project ? projectDisplayTitle(project) : 'Untitled project'}
      leadingIcon={isGlobal ? <Globe size={14} /> : <ProjectIcon icon={project?.icon ?? null} size={14} />}
      triggerClassName="w-[220px]"
      menuWidth={220}
    >
      <ProjectSelector
        projects={projects}
        selectedProject={isGlobal ? null : project}
        onSelectProject={(chosen) => onChoose(chosen?.id ?? ACCOUNT)}
        noProjectLabel="Global"
        noProjectIcon={<Globe size={15} />}
      />
    </Dropdown>
  );
}

function Instructions({ scope }: { scope: string }) {
  const stored = useVornStore(({ globalInstructions, projects }) =>
    scope === ACCOUNT ? globalInstructions : projects.find(({ id }) => id === scope)?.instructions,
  );
  const { value, onChange, onBlur, onFocus } = useAutoSave(`instructions:${scope}`, stored ?? '', (text, known) =>
    saveInstructions(scope, text, known),
  );
  return <InstructionsArea {...{ value, onChange, onBlur, onFocus }} refusal={instructionsOverCapMessage(value)} />;
}
