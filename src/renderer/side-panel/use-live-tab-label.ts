import { formatTimeUntil, useTimeUntil } from '../composer/frame/time-until';
import { readableName } from '../files/readable-name';
import { useVornStore } from '../store/session/session-scope';
import type { SidePanelTabEntry } from '../store/side-panel/side-panel-content';

const NAMED_AFTER_FILES = new Set<string>(['file', 'directory', 'blob']);

/** Returns a tab's title. For timers and automations it is a countdown to what they do next. */
export function useLiveTabLabel({ content, label }: SidePanelTabEntry): string {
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
  if (deadline === 'now') return 'Now';
  if (at !== null) return formatTimeUntil(at, now);
  return NAMED_AFTER_FILES.has(content.kind) ? readableName(label) : label;
}
