import type { Goal } from '@vorn/gateway-api/goals';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { GoalForm } from './goal-form';
import { GoalLine } from './goal-line';

/** Shows the goal of a thread's agent, and how far it is. */
export function GoalStrip({ threadId }: { threadId: string }) {
  const goal = useVornStore((state) => state.goalByThread.get(threadId));
  return goal && <ShownGoal key={goal.id} threadId={threadId} goal={goal} />;
}

function ShownGoal({ threadId, goal }: { threadId: string; goal: Goal }) {
  const { cancelGoal, dismissGoal } = useSessionStore().getState();
  const isEdited = useStore((state) => state.editedGoals.has(goal.id));
  const { setGoalEdited, requestChatComposerFocus } = useStore.getState();

  const strip = useRef<HTMLElement>(null);
  const beginEdit = () => {
    flushSync(() => setGoalEdited(goal.id, true));
    const objective = strip.current?.querySelector('textarea');
    objective?.focus();
    objective?.setSelectionRange(-1, -1);
  };
  const leaveEdit = () => {
    setGoalEdited(goal.id, false);
    requestChatComposerFocus();
  };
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
          onLeave={leaveEdit}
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
