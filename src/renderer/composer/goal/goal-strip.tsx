import { type Goal, isGoalLive } from '@vorn/gateway-api/goals';
import { Pencil, X } from 'lucide-react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { LongText } from '../../components/ui/long-text';
import { useStore } from '../../store/app-store';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { LineOfText } from '../line-of-text';
import { describe, TONE_TEXT } from './describe-goal';
import { GoalForm } from './goal-form';

/** What the thread's agent is to reach, and how it gets on. */
export function GoalStrip({ threadId }: { threadId: string }) {
  const goal = useVornStore((state) => state.goalByThread.get(threadId));
  const isEdited = useStore((state) => !!goal && goal.id in state.goalEdits);
  if (!goal) return null;
  return (
    <section aria-label="Goal" className="w-full pb-1">
      {isEdited ? <GoalForm threadId={threadId} goal={goal} /> : <GoalLine threadId={threadId} goal={goal} />}
    </section>
  );
}

export function GoalLine({ threadId, goal }: { threadId: string; goal: Goal }) {
  const { label, tone, icon: Icon, busy, detail, detailLabel } = describe(goal);
  const session = useSessionStore();
  const isOver = !isGoalLive(goal) && goal.state !== 'paused';
  const leave = isOver ? 'Dismiss goal' : 'End goal';
  const dismiss = () => {
    session.getState().dismissGoal(threadId);
    useStore.getState().requestChatComposerFocus();
  };
  return (
    <div className="px-2">
      <div className={`text-normal h-row flex items-center gap-2 ${TONE_TEXT[tone]}`}>
        <Icon size={14} aria-hidden="true" className={`shrink-0 ${tone === 'attention' ? 'text-accent-ink' : ''}`} />
        <span className={`shrink-0 font-medium ${busy ? 'shimmer-wave' : ''}`}>{label}</span>
        <LineOfText className="text-muted" text={goal.objective} />
        {!isOver && (
          <Tooltip message="Edit goal">
            <IconButton
              icon={Pencil}
              aria-label="Edit goal"
              size="small"
              onClick={() => useStore.getState().setGoalEdit(goal.id, {})}
            />
          </Tooltip>
        )}
        <Tooltip message={leave}>
          <IconButton
            icon={X}
            aria-label={leave}
            size="small"
            className="-mr-1"
            onClick={({ detail: clicks }) => {
              if (clicks > 1) return; // else a double click would also hide what came of the first one
              if (isOver) dismiss();
              else void session.getState().cancelGoal(threadId);
            }}
          />
        </Tooltip>
      </div>
      {detail && (
        <div className="text-small text-muted flex gap-2 pb-2 pl-5.5">
          <span className="text-faint shrink-0">{detailLabel}</span>
          <div className="scroll-mask-y scroll-mask-auto max-h-20 min-w-0 overflow-y-auto">
            <LongText text={detail} />
          </div>
        </div>
      )}
    </div>
  );
}
