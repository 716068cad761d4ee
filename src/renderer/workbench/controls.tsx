import type { VProject } from '@vorn/gateway-api/projects';
import { type Ref, useState } from 'react';
import { useVornStore } from '../store/session/session-scope';
import { projectDisplayTitle } from '../store/sidebar/project-title';

export function Button({ name, onClick }: { name: string; onClick: () => unknown }) {
  return (
    <button
      type="button"
      className="rounded-large border-line shrink-0 border px-3 py-1 whitespace-nowrap"
      onClick={onClick}
    >
      {name}
    </button>
  );
}

export function Problem({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" className="text-error-ink">
        {text}
      </p>
    )
  );
}

interface SwitchProps {
  name: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

export function Switch({ name, isOn, onChange }: SwitchProps) {
  return (
    <label className="flex gap-2">
      <input type="checkbox" checked={isOn} onChange={(event) => onChange(event.target.checked)} />
      {name}
    </label>
  );
}

interface ProjectSelectProps {
  name: string;
  projectId: string | null;
  onChange: (project: VProject | null) => unknown;
}

export function ProjectSelect({ name, projectId, onChange }: ProjectSelectProps) {
  const projects = useVornStore((state) => state.projects);
  return (
    <select
      aria-label={name}
      className="rounded-large border-line border px-3 py-1"
      value={projectId ?? ''}
      onChange={(event) => onChange(projects.find(({ id }) => id === event.target.value) ?? null)}
    >
      <option value="">No project</option>
      {projects.map((project) => (
        <option key={project.id} value={project.id}>
          {projectDisplayTitle(project)}
        </option>
      ))}
    </select>
  );
}

interface TextBoxProps {
  ref?: Ref<HTMLTextAreaElement>;
  name: string;
  text: string;
  onChange: (text: string) => void;
  /** The user presses Enter. Shift+Enter begins a new line. */
  onEnter: () => unknown;
  isReadOnly?: boolean;
}

export function TextBox({ ref, name, text, onChange, onEnter, isReadOnly }: TextBoxProps) {
  return (
    <textarea
      ref={ref}
      aria-label={name}
      className="rounded-large border-line bg-surface-raised grow border p-2"
      rows={text.includes('\n') ? 3 : 1}
      readOnly={isReadOnly}
      value={text}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}

interface TextEditorProps {
  name: string;
  text: string;
  onSave: (text: string) => unknown;
  onCancel: () => unknown;
}

export function TextEditor({ name, text, onSave, onCancel }: TextEditorProps) {
  const [draft, setDraft] = useState(text);
  const save = () => draft.trim() && onSave(draft.trim());
  return (
    <div className="flex grow gap-2">
      <TextBox name={name} text={draft} onChange={setDraft} onEnter={save} />
      <Button name="Save" onClick={save} />
      <Button name="Cancel" onClick={onCancel} />
    </div>
  );
}
