import type { ComponentProps } from 'react';
import { TabChip } from '../components/ui/tabs/tab-chip';
import { formatTimeUntil, useTimeUntil } from '../components/ui/time-until';
import { readableName } from '../files/readable-name';
import { useStore } from '../store/app-store';
import { draftKey } from '../store/files/drafts';
import { useVornStore } from '../store/session/session-scope';
import type { SidePanelContent, SidePanelTabEntry } from '../store/side-panel/side-panel-content';
import { fileTabKey, type SidePanelTabRecord } from '../store/side-panel/side-panel-slice';
import { RUNS_NOW } from './schedules/schedule-words';
import { TabIcon } from './tab-icon';

type SidePanelTabProps = { tab: SidePanelTabRecord } & Omit<
  ComponentProps<typeof TabChip>,
  'id' | 'title' | 'leading' | 'description'
>;

export function SidePanelTab({ tab, ...chip }: SidePanelTabProps) {
  const title = useLiveTabLabel(tab);
  const key = editedFileKey(tab.content);
  const isUnsaved = useStore((state) => key !== null && Object.hasOwn(state.unsavedFileKeys, key));
  return (
    <TabChip
      id={tab.id}
      title={title}
      leading={isUnsaved ? <span className="bg-primary/50 size-1.5 rounded-full" /> : <TabIcon content={tab.content} />}
      description={isUnsaved ? 'Not saved' : undefined}
      {...chip}
    />
  );
}

/** Returns the key under which the store flags the tab's file as unsaved. */
function editedFileKey(content: SidePanelContent): string | null {
  if (content.kind === 'draft') return draftKey(content.draftId);
  return content.kind === 'file' ? fileTabKey(content.deviceId, content.path) : null;
}

const NAMED_AFTER_FILES = new Set<string>(['file', 'directory', 'blob']);

/** Returns a tab's title. For timers and automations it is a countdown to what they do next. */
function useLiveTabLabel({ content, label }: SidePanelTabEntry): string {
  const deadline = useVornStore(({ triggers, automations }) => {
    if (content.kind === 'timer') {
      const timer = triggers.find(({ id }) => id === content.triggerId);
      return timer?.status === 'armed' ? timer.deadline : null;
    }
    if (content.kind !== 'automation') return null;
    const automation = automations.find(({ id }) => id === content.automationId);
    return automation?.runningJobHandle ? 'now' : automation?.nextRunAt;
  });
  const at = deadline && deadline !== 'now' ? Date.parse(deadline) : null;
  const now = useTimeUntil(at);
  if (deadline === 'now') return RUNS_NOW;
  if (at !== null) return formatTimeUntil(at, now);
  return NAMED_AFTER_FILES.has(content.kind) ? readableName(label) : label;
}
