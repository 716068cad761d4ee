import { Globe } from 'lucide-react';
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { ProjectIcon } from '../../components/project-icon';
import { ProjectSelector } from '../../components/project-selector';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { Card } from '../../components/ui/page/card';
import { movedOffset } from '../../store/files/editing/changes';
import { diffTexts } from '../../store/files/editing/diff-texts';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useSidebarOrderedProjects } from '../../store/sidebar/ordered-projects';
import { projectDisplayTitle } from '../../store/sidebar/project-title';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';
import { SectionHeader } from '../rows';
import { instructionsOverCapMessage, saveInstructions, USER_SCOPE } from './save-instructions';

const PLACEHOLDER = `Standing instructions Vorn follows in every matching chat. A direct request in the chat always takes precedence.

e.g.
- Always answer in metric units
- Deploy with fly deploy, never docker push
- My GitHub org is acme-co`;

export function AgentsMdContent() {
  const [scope, setScope] = useState(USER_SCOPE);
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
  /** The account, or the project with this id. */
  scope: string;
  onChoose(scope: string): void;
}

function ScopeMenu({ scope, onChoose }: ScopeMenuProps) {
  const projects = useSidebarOrderedProjects();
  const project = projects.find(({ id }) => id === scope);
  const isGlobal = scope === USER_SCOPE;
  return (
    <Dropdown
      aria-label="Scope"
      triggerLabel={isGlobal ? 'Global' : project ? projectDisplayTitle(project) : 'Untitled project'}
      leadingIcon={isGlobal ? <Globe size={14} /> : <ProjectIcon icon={project?.icon ?? null} size={14} />}
      minWidth={220}
      maxWidth={220}
      menuWidth={220}
    >
      <ProjectSelector
        projects={projects}
        selectedProject={isGlobal ? null : project}
        onSelectProject={(chosen) => onChoose(chosen?.id ?? USER_SCOPE)}
        noProjectLabel="Global"
        noProjectIcon={<Globe size={15} />}
      />
    </Dropdown>
  );
}

function Instructions({ scope }: { scope: string }) {
  const stored = useVornStore(({ globalInstructions, projects }) =>
    scope === USER_SCOPE ? globalInstructions : projects.find(({ id }) => id === scope)?.instructions,
  );
  const place = scope === USER_SCOPE ? 'instructions:user' : `instructions:project:${scope}`;
  const { value, onChange, onBlur, onFocus } = useAutoSave(place, stored ?? '', (text, unsaved) =>
    saveInstructions(scope, text, unsaved),
  );
  const refusalId = useId();
  const refusal = instructionsOverCapMessage(value);
  return (
    <>
      <Card className={`shadow-raised flex ${refusal ? 'border-error' : 'focus-within:border-line-strong'}`}>
        <textarea
          ref={useFollowingArea(value)}
          aria-label="Instructions"
          aria-invalid={refusal !== null}
          aria-describedby={refusalId}
          spellCheck={false}
          placeholder={PLACEHOLDER}
          onChange={({ target }) => onChange(target.value)}
          onBlur={onBlur}
          onFocus={onFocus}
          className="rounded-card text-normal text-highlight field-sizing-content min-h-[300px] w-full resize-none px-4 py-3.5 font-mono leading-[21px] outline-none"
        />
      </Card>
      {/* In view wherever a long text is scrolled to. */}
      <p
        id={refusalId}
        className={refusal ? 'below-toasts bg-surface-page text-error-ink text-small sticky bottom-0 py-1.5' : 'hidden'}
      >
        {refusal}
      </p>
    </>
  );
}

/** Shows what others write as well. Whoever is writing here goes on where they were. */
function useFollowingArea(text: string) {
  const ref = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    const area = ref.current;
    if (!area || area.value === text) return;
    const { selectionStart, selectionEnd } = area;
    const changes = diffTexts(area.value, text);
    area.value = text;
    area.setSelectionRange(movedOffset(changes, selectionStart), movedOffset(changes, selectionEnd));
  }, [text]);
  return ref;
}
