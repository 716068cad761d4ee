import type { VTrigger } from '@vorn/gateway-api/triggers';
import { Calendar, CalendarSync } from 'lucide-react';
import { LongText } from '../../components/ui/long-text';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useToday } from '../../components/ui/use-today';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useIsWorkKnown } from '../use-workspace-work';
import { Ended } from './ended';
import { MetaRow } from './meta-row';
import { deadlineLabel, fullDateTime } from './schedule-words';
import { useRepeats } from './use-repeats';
import { WorkHead } from './work-head';

interface TimerTabViewProps {
  threadId: string;
  triggerId: string;
}

export function TimerTabView({ threadId, triggerId }: TimerTabViewProps) {
  const armed = useVornStore(({ triggers }) => triggers.find(({ id }) => id === triggerId));
  const ended = useVornStore(({ terminalTriggers }) => terminalTriggers.find(({ id }) => id === triggerId));
  const isKnown = useIsWorkKnown(threadId, 'timers');
  useToday();
  if (armed) return <ArmedTimer timer={armed} />;
  return ended || isKnown ? <EndedTimer timer={ended} /> : <LoadingBlank />;
}

export function ArmedTimer({ timer }: { timer: VTrigger }) {
  const { id, deadline, updatedAt, recurrence } = timer;
  const repeats = useRepeats(recurrence);
  const title = timer.title?.trim();
  const note = timer.note?.trim();
  return (
    <div className={`flex min-h-0 flex-1 flex-col ${title ? '' : 'tabular-nums'}`}>
      <WorkHead
        icon={recurrence ? CalendarSync : Calendar}
        title={title || deadlineLabel(deadline)}
        cancel={{ label: 'Cancel timer', onCancel: () => void vornStore().getState().cancelTrigger(id) }}
      />
      {repeats !== undefined && (
        <dl className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto p-3">
          <MetaRow label="Scheduled at" value={fullDateTime(updatedAt)} />
          <MetaRow label="Next run" value={fullDateTime(deadline)} />
          {repeats && <MetaRow label="Repeats" value={repeats} />}
          {note && <MetaRow label="Note" value={<LongText text={note} />} />}
        </dl>
      )}
    </div>
  );
}

export function EndedTimer({ timer }: { timer: VTrigger | undefined }) {
  if (!timer) {
    return (
      <Ended icon={Calendar} title="This timer is no longer armed">
        It was cancelled or has already fired.
      </Ended>
    );
  }
  if (timer.status === 'cancelled') {
    return (
      <Ended icon={Calendar} title="This timer was cancelled">
        It was cancelled before its deadline.
      </Ended>
    );
  }
  const deadline = fullDateTime(timer.deadline);
  return (
    <Ended icon={Calendar} title="This timer has fired">
      {`It reached its deadline${deadline && ` (${deadline})`} and woke the agent.`}
    </Ended>
  );
}
