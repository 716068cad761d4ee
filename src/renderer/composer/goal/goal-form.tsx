import { type GoalPart, goalTexts } from '@vorn/client-core/threads/goals-slice';
import type { Goal } from '@vorn/gateway-api/goals';
import { type KeyboardEvent, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { useStore } from '../../store/app-store';
import { useDraftText } from '../../store/unsaved-texts/draft-text';
import type { TextPlace } from '../../store/unsaved-texts/text-place';
import { saveDraft } from '../../store/unsaved-texts/text-saves';

interface GoalFormProps {
  threadId: string;
  goal: Goal;
  /** Returns whether the gateway has saved the text, which is based on one of the `known` versions. */
  onSave(part: GoalPart, text: string, known: readonly string[]): Promise<boolean>;
  /** Called with false when the user saves or leaves, and with true when they write on. */
  onOpenChange(isOpen: boolean): void;
}

const LABEL_LOOK = 'text-small text-faint flex flex-col gap-1';
const FIELD_LOOK =
  'rounded-large border-line-faint text-medium text-highlight placeholder:text-faint focus:border-line-strong w-full border bg-transparent px-2.5 py-1.5 field-sizing-content max-h-[15vh] resize-none';

export const GOAL_PARTS: readonly GoalPart[] = ['objective', 'successConditions'];
export const placeOfGoal = (part: GoalPart, threadId: string, { id }: Goal): TextPlace => `${part}:${threadId}:${id}`;

/** A form that stands in place of the goal while the user edits it, and until the text is stored. */
export function GoalForm({ threadId, goal, onSave, onOpenChange }: GoalFormProps) {
  const [isSaving, setIsSaving] = useState(false);
  const stored = goalTexts(goal);
  const placeOf = (part: GoalPart) => placeOfGoal(part, threadId, goal);
  const [objective, setObjective] = useDraftText(placeOf('objective'), stored.objective);
  const [conditions, setConditions] = useDraftText(placeOf('successConditions'), stored.successConditions);
  const leave = () => {
    for (const part of GOAL_PARTS) useStore.getState().setUnsavedText(placeOf(part), null);
    onOpenChange(false);
  };
  const save = async () => {
    if (isSaving || !objective.trim()) return;
    setIsSaving(true);
    onOpenChange(false);
    await Promise.all(GOAL_PARTS.map((part) => saveDraft(placeOf(part), (text, known) => onSave(part, text, known))));
    setIsSaving(false);
  };
  const leaveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    leave();
  };
  const saveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void save();
  };
  return (
    <div
      role="none"
      onKeyDown={leaveByKey}
      onChange={() => onOpenChange(true)}
      className="rounded-card border-line bg-surface-raised mb-1 flex flex-col gap-2 border p-2.5"
    >
      <label className={LABEL_LOOK}>
        Objective
        <textarea
          rows={1}
          placeholder="What the agent is to reach"
          value={objective}
          onChange={({ target }) => setObjective(target.value)}
          onKeyDown={saveByKey}
          className={FIELD_LOOK}
        />
      </label>
      <label className={LABEL_LOOK}>
        Success conditions
        <textarea
          rows={2}
          placeholder="What is true once it is reached, one condition on each line"
          value={conditions}
          onChange={({ target }) => setConditions(target.value)}
          className={FIELD_LOOK}
        />
      </label>
      <div className="flex justify-end gap-2">
        <Button onClick={leave}>Cancel</Button>
        <Button variant="primary" busy={isSaving} disabled={!objective.trim()} onClick={save}>
          Save
        </Button>
      </div>
    </div>
  );
}
