import type { AppSlice } from '../app-state';

export interface GoalEditsSlice {
  /** The goals whose forms are open. They outlive the composer, whose place a prompt of the agent may take at any time. */
  editedGoals: ReadonlySet<string>;
  setGoalEdited(goalId: string, isEdited: boolean): void;
}

export const goalEditsSessionDefaults = () => ({ editedGoals: new Set<string>() });

export const createGoalEditsSlice: AppSlice<GoalEditsSlice> = (set) => ({
  ...goalEditsSessionDefaults(),
  setGoalEdited: (goalId, isEdited) =>
    set(({ editedGoals }) => {
      const others = [...editedGoals].filter((id) => id !== goalId);
      return { editedGoals: new Set(isEdited ? [...others, goalId] : others) };
    }),
});
