import type { Goal } from '@vorn/gateway-api/goals';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { useStore } from '../../store/app-store';
import type { GoalEdit } from '../../store/composer/goal-edits-slice';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { joinTexts } from '../../store/unsaved-texts/join-texts';
import { conditionsIn, GoalForm, textOf } from './goal-form';
import { GoalLine } from './goal-line';

/** Shows the goal of a thread's agent, and how far it is. */
export function GoalStrip({ threadId }: { threadId: string }) {
  const goal = useVornStore((state) => state.goalByThread.get(threadId));
  return goal && <ShownGoal key={goal.id} threadId={threadId} goal={goal} />;
}

function ShownGoal({ threadId, goal }: { threadId: string; goal: Goal }) {
  const { cancelGoal, dismissGoal, patchGoal } = useSessionStore().getState();
  const edit = useStore((state) => state.goalEdits[goal.id]);
  const { setGoalEdit, requestChatComposerFocus } = useStore.getState();

  const strip = useRef<HTMLElement>(null);
  const beginEdit = () => {
    flushSync(() => setGoalEdit(goal.id, { threadId }));
    const objective = strip.current?.querySelector('textarea');
    objective?.focus();
    objective?.setSelectionRange(-1, -1);
  };
  const leaveEdit = () => {
    setGoalEdit(goal.id, null);
    requestChatComposerFocus();
  };
  const save = async ({ objective, successConditions: conditions }: GoalEdit) => {
    const sent = {
      threadId,
      objective,
      successConditions: conditions && { ...conditions, sent: [...conditions.sent, conditions.text] },
    };
    setGoalEdit(goal.id, sent);
    // Saves only what the user changed: the rest may have changed elsewhere.
    const isSaved = await patchGoal(threadId, {
      ...(objective !== undefined && { objective: objective.trim() }),
      ...(conditions && {
        successConditions: conditionsIn(joinTexts(conditions.text, textOf(goal.successConditions), conditions)),
      }),
    });
    const hasTypedOn = useStore.getState().goalEdits[goal.id] !== sent;
    if (isSaved && !hasTypedOn) leaveEdit();
  };
  return (
    <section ref={strip} aria-label="Goal" className="w-full shrink-0 pb-1">
      {edit ? (
        <GoalForm
          goal={goal}
          edit={edit}
          onChange={(next) => setGoalEdit(goal.id, next)}
          onSave={save}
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
