import type { VTrigger } from '@vorn/gateway-api/triggers';
import { Calendar, CalendarSync } from 'lucide-react';
import { useTimeUntil } from '../../components/ui/time-until';
import { useToday } from '../../components/ui/use-today';
import { WorkCard } from '../rows/work-card';
import { CountdownRing } from './countdown-ring';
import { deadlineLabel } from './schedule-words';

const LONGEST_WINDOW_MS = 10_000;

interface TimerRowProps {
  trigger: VTrigger;
  onOpen(): void;
  onCancel(): void;
}

/** A timer's card. Its time is updated by itself. */
export function TimerRow({ trigger, onOpen, onCancel }: TimerRowProps) {
  useToday();
  const due = deadlineLabel(trigger.deadline);
  const title = trigger.title?.trim();
  return (
    <div className={title ? '' : 'tabular-nums'}>
      <WorkCard
        icon={<TimerGlyph trigger={trigger} />}
        title={title || due}
        note={title && due}
        cancel={{ label: 'Cancel timer', onCancel }}
        onOpen={onOpen}
      />
    </div>
  );
}

/** Shows a ring for the last seconds. A component of its own, since it is rendered every second. */
function TimerGlyph({ trigger: { deadline, updatedAt, recurrence } }: { trigger: VTrigger }) {
  const at = deadline === null ? null : Date.parse(deadline);
  const now = useTimeUntil(at);
  if (at !== null) {
    const windowMs = Math.min(LONGEST_WINDOW_MS, at - Date.parse(updatedAt));
    if (at > now && at - now < windowMs) return <CountdownRing deadline={at} windowMs={windowMs} />;
  }
  const Icon = recurrence ? CalendarSync : Calendar;
  return <Icon size={13} />;
}
