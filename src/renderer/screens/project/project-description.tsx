import type { VProject } from '@vorn/gateway-api/projects';
import { MarkdownEditor } from '../../markdown-editor/markdown-editor';
import { saveProjectText } from '../../store/unsaved-texts/save-project-text';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';

export function ProjectDescription({ project: { id, description } }: { project: VProject }) {
  const { value, onChange, onBlur } = useAutoSave(`description:${id}`, description ?? '', (text, known) =>
    saveProjectText(id, 'description', text, known),
  );
  return (
    <div
      data-hide-scrollbar=""
      className="scroll-mask-y max-h-[min(--spacing(48),22vh)] shrink-0 overflow-y-auto px-2.75 [--scroll-mask-feather:24px]"
    >
      <MarkdownEditor placeholder="Add a description..." {...{ value, onChange, onBlur }} />
    </div>
  );
}
