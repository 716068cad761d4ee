import { counted } from '@vorn/client-core/text/counted';
import type { VProject } from '@vorn/gateway-api/projects';
import type { VThread } from '@vorn/gateway-api/thread';
import { AudioWaveform, Clock, Ellipsis, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { IconPicker } from '../../components/icon-picker';
import { ProjectIcon } from '../../components/project-icon';
import { IconButton } from '../../components/ui/controls/icon-button';
import { relativeTimeShort } from '../../components/ui/format-ago';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { MenuRow } from '../../components/ui/menus/menu-rows';
import { useMinute } from '../../components/ui/use-minute';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { projectDisplayTitle } from '../../store/sidebar/project-title';
import { saveProjectText } from '../../store/unsaved-texts/save-project-text';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';
import { DeleteProjectConfirmModal } from './delete-project-confirm-modal';

interface ProjectHeaderProps {
  project: VProject;
  /** The latest first. */
  threads: readonly VThread[];
}

export function ProjectHeader({ project, threads }: ProjectHeaderProps) {
  return (
    <header className="flex shrink-0 items-center gap-4">
      <IconPicker
        value={project.icon}
        onChange={(icon) => void vornStore().getState().updateProject(project.id, { icon })}
        trigger={({ open, toggle }) => (
          <button
            type="button"
            aria-label="Change project icon"
            aria-expanded={open}
            onClick={toggle}
            className="border-line bg-surface-raised text-highlight rounded-card duration-hover hover:bg-surface-hover flex size-16 shrink-0 items-center justify-center border transition-colors"
          >
            <ProjectIcon icon={project.icon} size={28} />
          </button>
        )}
      />
      <div className="min-w-0 grow">
        <ProjectName project={project} />
        <Activity threads={threads} />
      </div>
      <ProjectActions project={project} />
    </header>
  );
}

function ProjectName({ project: { id, name } }: { project: VProject }) {
  const { value, onChange, onBlur } = useAutoSave(`projectName:${id}`, name ?? '', (text, known) =>
    text.trim() ? saveProjectText(id, 'name', text.trim(), known) : null,
  );
  return (
    <input
      aria-label="Project name"
      dir="auto"
      value={value}
      placeholder="Untitled"
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={({ key, nativeEvent, currentTarget }) => {
        if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur();
      }}
      onBlur={onBlur}
      className="text-title text-highlight placeholder:text-faint block w-full text-left font-medium outline-none ltr:not-focus:mask-r-from-[calc(100%-12px)]"
    />
  );
}

function Activity({ threads }: Pick<ProjectHeaderProps, 'threads'>) {
  const now = useMinute();
  const last = threads[0]?.lastInteractionAt;
  return (
    <p className="text-normal text-faint flex items-center gap-4 pt-1 whitespace-nowrap tabular-nums">
      {last && (
        <span className="flex items-center gap-1.5">
          <Clock size={12} /> Last active {relativeTimeShort(last, now)}
        </span>
      )}
      <span className="flex items-center gap-1.5">
        <AudioWaveform size={12} /> {counted(threads.length, 'thread')}
      </span>
    </p>
  );
}

function ProjectActions({ project }: { project: VProject }) {
  const [isDeleting, setIsDeleting] = useState(false);
  return (
    <>
      <Dropdown
        align="right"
        menuWidth={148}
        trigger={({ ref, open, toggle }) => (
          <IconButton
            ref={ref}
            icon={Ellipsis}
            size="large"
            aria-label="Project actions"
            aria-expanded={open}
            onClick={toggle}
            className="self-start"
          />
        )}
      >
        <MenuRow icon={<Trash2 size={15} />} label="Delete project" danger onClick={() => setIsDeleting(true)} />
      </Dropdown>
      {isDeleting && (
        <DeleteProjectConfirmModal
          projectName={projectDisplayTitle(project)}
          onCancel={() => setIsDeleting(false)}
          onConfirm={() => {
            setIsDeleting(false);
            useStore.getState().switchProject(null);
            void vornStore().getState().deleteProject(project.id);
          }}
        />
      )}
    </>
  );
}
