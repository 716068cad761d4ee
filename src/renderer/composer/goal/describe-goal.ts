import type { Goal } from '@vorn/gateway-api/goals';
import { Ban, CircleAlert, CircleCheck, Flag, type LucideIcon, Target } from 'lucide-react';

export interface GoalDescriptor {
  label: string;
  tone: keyof typeof TONE_TEXT;
  icon: LucideIcon;
  /** The agent works on it right now. */
  busy: boolean;
  detail?: string;
  detailLabel?: string;
}

export const TONE_TEXT = {
  active: 'text-highlight',
  /** The goal waits for the user. */
  attention: 'text-highlight',
  done: 'text-muted',
  muted: 'text-faint',
};

/** The look of the fields in which a goal is edited. */
export const FIELD =
  'rounded-large border-line-faint text-medium text-highlight placeholder:text-faint focus:border-line-strong w-full border bg-transparent px-2.5 py-1.5';

/** Returns what the line above the composer says of a goal. */
export function describe(goal: Goal): GoalDescriptor {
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
