import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';
import type { UnsavedText } from '../unsaved-texts/unsaved-texts-slice';

/** What the user has changed in a goal and not saved yet. The rest is as the goal has it. */
export interface GoalEdit {
  threadId: string;
  objective?: string;
  /** One on each line, with what the goal had before. */
  successConditions?: Omit<UnsavedText, 'state'>;
}

export interface GoalEditsSlice {
  /** By goal. They outlive the composer, whose place a prompt of the agent may take at any time. */
  goalEdits: Readonly<Record<string, GoalEdit>>;
  /** Null: the user no longer edits it. */
  setGoalEdit(goalId: string, edit: GoalEdit | null): void;
}

export const goalEditsSessionDefaults = () => ({ goalEdits: {} });

export const createGoalEditsSlice: AppSlice<GoalEditsSlice> = (set) => ({
  ...goalEditsSessionDefaults(),
  setGoalEdit: (goalId, edit) =>
    set(({ goalEdits }) => ({
      goalEdits: edit ? { ...goalEdits, [goalId]: edit } : withoutKey(goalEdits, goalId),
    })),
});
