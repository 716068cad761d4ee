import type { Goal } from '@vorn/gateway-api/goals';
import { type KeyboardEvent, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { useStore } from '../../store/app-store';
import type { GoalEdit } from '../../store/composer/goal-edits-slice';
import { useSessionStore } from '../../store/session/session-scope';
import { FIELD } from './describe-goal';

/** Edits the goal in its place. What was typed stays until the gateway has it. */
export function GoalForm({ threadId, goal }: { threadId: string; goal: Goal }) {
  const session = useSessionStore();
  const edit = useStore((state) => state.goalEdits[goal.id]) ?? {};
  const { setGoalEdit, requestChatComposerFocus } = useStore.getState();
  const [isSaving, setIsSaving] = useState(false);
  const { objective = goal.objective, successConditions = toLines(goal.successConditions) } = edit;
  const type = (change: GoalEdit) => setGoalEdit(goal.id, { ...edit, ...change });

  const close = () => {
    setGoalEdit(goal.id, null);
    requestChatComposerFocus();
  };
  const save = async () => {
    if (isSaving || !objective.trim()) return;
    setIsSaving(true);
    // The agent may have changed meanwhile what the user has left alone.
    const isSaved = await session.getState().patchGoal(threadId, {
      ...(edit.objective !== undefined && { objective: objective.trim() }),
      ...(edit.successConditions !== undefined && { successConditions: fromLines(successConditions) }),
    });
    setIsSaving(false);
    if (isSaved && useStore.getState().goalEdits[goal.id] === edit) close();
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const isInObjective = (event.target as Element).id === `${goal.id}-objective`;
    if (event.key === 'Escape') close();
    else if (event.key === 'Enter' && !event.shiftKey && isInObjective) void save();
    else return;
    event.preventDefault();
  };
  return (
    <div
      role="none"
      onKeyDown={onKeyDown}
      className="rounded-card border-line bg-surface-raised mb-1 flex flex-col gap-2 border p-2.5"
    >
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for it
        autoFocus
        rows={1}
        aria-label="Objective"
        placeholder="What is to be reached"
        value={objective}
        onChange={({ target }) => type({ objective: target.value })}
        className={`${FIELD} field-sizing-content max-h-30 resize-none`}
      />
      <textarea
        rows={2}
        aria-label="Success conditions"
        placeholder="What must hold then, one condition on each line"
        value={successConditions}
        onChange={({ target }) => type({ successConditions: target.value })}
        className={`${FIELD} field-sizing-content max-h-30 resize-none`}
      />
      <div className="flex justify-end gap-2">
        <Button onClick={close}>Cancel</Button>
        <Button variant="primary" busy={isSaving} disabled={!objective.trim()} onClick={() => void save()}>
          Save
        </Button>
      </div>
    </div>
  );
}

const toLines = (conditions: Goal['successConditions']) =>
  (conditions ?? []).map((condition) => condition.replace(/\s*\n\s*/g, ' ')).join('\n');

const fromLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
