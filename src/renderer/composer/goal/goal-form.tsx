import type { Goal } from '@vorn/gateway-api/goals';
import { type KeyboardEvent, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import type { GoalEdit } from '../../store/composer/goal-edits-slice';
import { FIELD } from './describe-goal';

interface GoalFormProps {
  goal: Goal;
  edit: GoalEdit;
  onChange(edit: GoalEdit): void;
  /** Resolves when the gateway has answered. */
  onSave(edit: GoalEdit): Promise<void>;
  onLeave(): void;
}

const LABEL_LOOK = 'text-small text-faint flex flex-col gap-1';
const FIELD_LOOK = `${FIELD} field-sizing-content max-h-[15vh] resize-none`;

/** A form that stands in place of the goal while the user edits it. */
export function GoalForm({ goal, edit, onChange, onSave, onLeave }: GoalFormProps) {
  const [isSaving, setIsSaving] = useState(false);
  const stored = textOf(goal.successConditions);
  const { objective = goal.objective, successConditions = { text: stored, stored, sent: [] } } = edit;
  const save = () => {
    if (isSaving || !objective.trim()) return;
    setIsSaving(true);
    void onSave(edit).finally(() => setIsSaving(false));
  };
  const leaveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    onLeave();
  };
  const saveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    save();
  };
  return (
    <div
      role="none"
      onKeyDown={leaveByKey}
      className="rounded-card border-line bg-surface-raised mb-1 flex flex-col gap-2 border p-2.5"
    >
      <label className={LABEL_LOOK}>
        Objective
        <textarea
          rows={1}
          placeholder="What the agent is to reach"
          value={objective}
          onChange={({ target }) => onChange({ ...edit, objective: target.value })}
          onKeyDown={saveByKey}
          className={FIELD_LOOK}
        />
      </label>
      <label className={LABEL_LOOK}>
        Success conditions
        <textarea
          rows={2}
          placeholder="What is true once it is reached, one condition on each line"
          value={successConditions.text}
          onChange={({ target }) =>
            onChange({ ...edit, successConditions: { ...successConditions, text: target.value } })
          }
          className={FIELD_LOOK}
        />
      </label>
      <div className="flex justify-end gap-2">
        <Button onClick={onLeave}>Cancel</Button>
        <Button variant="primary" busy={isSaving} disabled={!objective.trim()} onClick={save}>
          Save
        </Button>
      </div>
    </div>
  );
}

export const textOf = (conditions: Goal['successConditions']) =>
  (conditions ?? []).map((condition) => condition.replace(/\s*\n\s*/g, ' ')).join('\n');

export const conditionsIn = (text: string): string[] =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
