/*
 * Lets the user edit standing instructions, either those of the account or those of one project.
 * The scope chosen in the menu decides which text is read from the session store, under which key
 * it is auto-saved and where a save goes. Edits pass from the area through useAutoSave to
 * saveInstructions, which turns down a text over the limit with a toast and hands any other to the
 * store. The editor is keyed by scope, so another scope mounts a new one instead of carrying the
 * old text over.
 */
import { diffTexts } from '@vorn/client-core/text/diff-texts';
import { movedOffset } from '@vorn/client-core/text/text-changes';
import { Globe } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { ProjectIcon } from '../../components/project-icon';
import { ProjectSelector } from '../../components/project-selector';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { Card } from '../../components/ui/page/card';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useSidebarOrderedProjects } from '../../store/sidebar/ordered-projects';
import { projectDisplayTitle } from '../../store/sidebar/project-title';
import { saveProjectText } from '../../store/unsaved-texts/save-project-text';
import { ACCOUNT } from '../../store/unsaved-texts/text-place';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';
import { SectionHeader } from '../rows';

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
  // Undefined for the account, but also for a project that is not in the list, whose trigger then
  // reads "Untitled project".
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
  // Null or undefined, as for a project that isn't loaded, becomes an empty text below.
  const stored = useVornStore(({ globalInstructions, projects }) =>
    scope === ACCOUNT ? globalInstructions : projects.find(({ id }) => id === scope)?.instructions,
  );
  // The scope is part of the key, so that the unsaved texts of two projects are kept apart.
  const { value, onChange, onBlur } = useAutoSave(`instructions:${scope}`, stored ?? '', (text, known) =>
    saveInstructions(scope, text, known),
  );
  return <InstructionsArea {...{ value, onChange, onBlur }} />;
}

const PLACEHOLDER = `Standing instructions Vorn follows in every matching chat. A direct request in the chat always takes precedence.

e.g.
- Always answer in metric units
- Deploy with fly deploy, never docker push
- My GitHub org is acme-co`;

interface InstructionsAreaProps {
  value: string;
  onChange(text: string): void;
  onBlur?(): void;
}

export const InstructionsArea = ({ value, onChange, onBlur }: InstructionsAreaProps) => (
  <Card className="shadow-raised focus-within:border-line-strong flex w-full">
    <textarea
      ref={useFollowingArea(value)}
      aria-label="Instructions"
      spellCheck={false}
      placeholder={PLACEHOLDER}
      onChange={({ target }) => onChange(target.value)}
      onBlur={onBlur}
      className="rounded-card text-normal text-highlight field-sizing-content min-h-[300px] w-full resize-none px-4 py-3.5 font-mono leading-[21px]"
    />
  </Card>
);

/** Puts text into the area that was changed elsewhere. The caret stays between the same letters. */
function useFollowingArea(text: string) {
  const ref = useRef<HTMLTextAreaElement>(null);
  // Has to run before the paint, or the caret would be seen to jump.
  useLayoutEffect(() => {
    const area = ref.current;
    // This is the usual case while typing: the element is already ahead of the state, and writing
    // would only disturb the caret.
    if (!area || area.value === text) return;
    // Must be read before value is set, which puts the caret at the end.
    const { selectionStart, selectionEnd } = area;
    const changes = diffTexts(area.value, text);
    area.value = text;
    // Both ends are moved, so a selection survives as well as a bare caret.
    area.setSelectionRange(movedOffset(changes, selectionStart), movedOffset(changes, selectionEnd));
  }, [text]);
  return ref;
}

const INSTRUCTIONS_MAX_CHARS = 10_000;
/** The id of the toast that tells of a text that is too long. */
const OVER_CAP = 'instructions:over-cap';

/** Returns what to say of a text that is too long; null for any other. An emoji counts as one character. */
function instructionsOverCapMessage(text: string): string | null {
  // The length counts UTF-16 units and is never below the number of code points, so a text that is
  // short enough by length needs no counting.
  if (text.length <= INSTRUCTIONS_MAX_CHARS) return null;
  let count = 0;
  // Iterating a string goes by code point: 9,999 dots and a bird have a length of 10,001 but give
  // a count of 10,000, which passes.
  for (const _ of text) count++;
  if (count <= INSTRUCTIONS_MAX_CHARS) return null;
  // Grouped as the user's locale has it, such as 10,000 in English.
  const [limit, current] = [INSTRUCTIONS_MAX_CHARS, count].map((number) => number.toLocaleString());
  return `They're over the ${limit}-character limit (currently ${current}). Trim the text to save.`;
}

/** Resolves to whether the instructions were saved. Returns null if their project no longer exists. */
function saveInstructions(scope: string, text: string, known: readonly string[]): Promise<boolean> | null {
  // Taken from the store directly, since a save runs outside of rendering, where hooks can't be
  // used.
  const { upsertToast, removeToast } = useStore.getState();
  const description = instructionsOverCapMessage(text);
  if (description !== null) {
    const isKnown = known.at(-1) === text; // this text is tried again after each outage
    if (!isKnown) upsertToast({ id: OVER_CAP, type: 'error', title: 'Instructions not saved', description });
    // Nothing is sent for a text that is too long.
    return Promise.resolve(false);
  }
  // A text that fits takes the notice of an earlier refusal away, before it is known whether this
  // save succeeds. Account and projects share the one toast.
  removeToast(OVER_CAP);
  // A project's text is handed on as it was typed, even if it is blank.
  if (scope !== ACCOUNT) return saveProjectText(scope, 'instructions', text, known);
  // For the account, blank text is saved as null. Any other keeps its outer white space, since
  // trim only serves the test.
  return vornStore()
    .getState()
    .setGlobalInstructions(text.trim() ? text : null, known);
}
