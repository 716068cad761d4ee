import { type Goal, isGoalLive } from '@vorn/gateway-api/goals';
import { Ban, CircleAlert, CircleCheck, Flag, type LucideIcon, Pencil, Target, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { asOneClick } from '../../components/ui/clicks/double-clicks';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { LongText } from '../../components/ui/long-text';
import { shimmerClass } from '../../components/ui/motion/loading';
import { isWriting } from '../../keys/focused';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { LineOfText } from '../line-of-text';
import { GOAL_PARTS, GoalForm, placeOfGoal } from './goal-form';

/** Shows the goal of a thread's agent, and how far it is. */
export function GoalStrip({ threadId }: { threadId: string }) {
  const goal = useVornStore((state) => state.goalByThread.get(threadId));
  return goal && <ShownGoal key={goal.id} threadId={threadId} goal={goal} />;
}

function ShownGoal({ threadId, goal }: { threadId: string; goal: Goal }) {
  const { cancelGoal, dismissGoal } = useSessionStore().getState();
  const { requestChatComposerFocus } = useStore.getState();
  const [isOpen, setIsOpen] = useState(false);
  // A prompt of the agent may take the composer's place at any time. What isn't stored yet brings the form back.
  const hasUnsaved = useStore(({ unsavedTexts }) =>
    GOAL_PARTS.some((part) => unsavedTexts[placeOfGoal(part, threadId, goal)]),
  );
  const isEdited = isOpen || hasUnsaved;

  const strip = useRef<HTMLElement>(null);
  const beginEdit = () => {
    flushSync(() => setIsOpen(true));
    const objective = strip.current?.querySelector('textarea');
    objective?.focus();
    objective?.setSelectionRange(-1, -1);
  };
  const wasEdited = useRef(isEdited);
  useEffect(() => {
    if (wasEdited.current && !isEdited && !isWriting()) requestChatComposerFocus();
    wasEdited.current = isEdited;
  }, [isEdited, requestChatComposerFocus]);
  return (
    <section ref={strip} aria-label="Goal" className="w-full shrink-0 pb-1">
      {isEdited ? (
        <GoalForm
          threadId={threadId}
          goal={goal}
          onSave={(...text) =>
            vornStore()
              .getState()
              .patchGoal(threadId, ...text)
          }
          onOpenChange={setIsOpen}
        />
      ) : (
        <GoalLine
          goal={goal}
          onEdit={beginEdit}
          onEnd={() => void cancelGoal(threadId)}
          onDismiss={() => {
            dismissGoal(threadId);
            requestChatComposerFocus();
          }}
        />
      )}
    </section>
  );
}

interface GoalLineProps {
  goal: Goal;
  onEdit(): void;
  onEnd(): void;
  /** Removes a goal that is over. */
  onDismiss(): void;
}

export function GoalLine({ goal, onEdit, onEnd, onDismiss }: GoalLineProps) {
  const { label, tone, icon: Icon, busy, detail, detailLabel } = describe(goal);
  const isOver = !isGoalLive(goal) && goal.state !== 'paused';
  const leave = isOver ? 'Dismiss goal' : 'End goal';
  return (
    <div className="px-2">
      <div className={`text-normal h-row flex items-center gap-2 ${TONE_TEXT[tone]}`}>
        <Icon size={14} aria-hidden="true" className={`shrink-0 ${tone === 'attention' ? 'text-accent-ink' : ''}`} />
        <span className={`shrink-0 font-medium ${busy ? shimmerClass() : ''}`}>{label}</span>
        <LineOfText className="text-muted" text={goal.objective} />
        {!isOver && (
          <Tooltip message="Edit goal">
            <IconButton icon={Pencil} aria-label="Edit goal" size="small" onClick={onEdit} />
          </Tooltip>
        )}
        <Tooltip message={leave}>
          <IconButton
            icon={X}
            aria-label={leave}
            size="small"
            className="-mr-1"
            onClick={asOneClick(isOver ? onDismiss : onEnd)}
          />
        </Tooltip>
      </div>
      {detail && (
        <div className="text-small text-muted flex gap-2 pb-2 pl-5.5">
          <span className="text-faint shrink-0">{detailLabel}</span>
          <div className="scroll-frame rounded-small min-w-0">
            <div className="scroll-mask-y max-h-20 overflow-y-auto">
              <LongText text={detail} />
            </div>
          </div>
        </div>
      )}
    </div>
  );
}

interface GoalDescriptor {
  label: string;
  tone: keyof typeof TONE_TEXT;
  icon: LucideIcon;
  /** The agent works on it right now. */
  busy: boolean;
  detail?: string;
  detailLabel?: string;
}

const TONE_TEXT = {
  active: 'text-highlight',
  /** The goal waits for the user. */
  attention: 'text-highlight',
  done: 'text-muted',
  muted: 'text-faint',
};

/** Returns what the strip says of a goal. */
function describe(goal: Goal): GoalDescriptor {
  const active = { tone: 'active', icon: Target, busy: true } as const;
  const ended = { tone: 'muted', icon: Ban, busy: false } as const;
  switch (goal.state) {
    case 'executing':
      return { ...active, label: goal.successConditions === null ? 'Defining goal' : 'Pursuing goal' };
    case 'evaluating':
      return { ...active, label: 'Evaluating' };
    case 'escalated':
      return {
        label: 'Waiting on you',
        tone: 'attention',
        icon: Flag,
        busy: false,
        ...(goal.lastEvalRationale && { detail: goal.lastEvalRationale, detailLabel: 'Blocked' }),
      };
    case 'completed':
      return {
        label: 'Goal complete',
        tone: 'done',
        icon: CircleCheck,
        busy: false,
        ...(goal.resultSummary && { detail: goal.resultSummary, detailLabel: 'Result' }),
      };
    case 'out_of_budget':
      return { ...ended, label: 'Out of budget' };
    case 'failed':
      return { ...ended, label: 'Goal failed', icon: CircleAlert };
    case 'cancelled':
      return { ...ended, label: 'Goal cancelled' };
    case 'paused':
      return { ...ended, label: 'Goal paused' };
  }
}
