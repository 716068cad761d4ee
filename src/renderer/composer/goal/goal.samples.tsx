import type { Goal } from '@vorn/gateway-api/goals';
import { GoalForm } from './goal-form';
import { GoalBar } from './goal-mode-bar';
import { GoalLine } from './goal-strip';

export const title = 'Goals';

const GOAL: Goal = {
  id: 'goal',
  threadId: 'thread',
  objective: 'No seat is ever sold twice, neither at the pier nor on the web, nor to the purser’s parrot',
  successConditions: ['Every seat has one guest', 'The purser agrees'],
  state: 'executing',
  maxUsd: null,
  lastEvalVerdict: null,
  lastEvalRationale: null,
  resultSummary: null,
};
const STATES: readonly Partial<Goal>[] = [
  { successConditions: null },
  {},
  { state: 'evaluating' },
  { state: 'escalated', lastEvalRationale: 'The harbour office must name the holidays of 2027 first.' },
  { state: 'paused' },
  { state: 'completed', resultSummary: '42 tests, two replayed Sundays, no double booking. '.repeat(12) },
  { state: 'out_of_budget' },
  { state: 'failed' },
  { state: 'cancelled' },
];
const act = () => {};

export default function GoalSamples() {
  return (
    <div className="w-full">
      {STATES.map((state) => (
        <GoalLine key={JSON.stringify(state)} goal={{ ...GOAL, ...state }} onEdit={act} onEnd={act} onDismiss={act} />
      ))}
      <GoalForm
        threadId="thread"
        goal={GOAL}
        onSave={() => new Promise((saved) => setTimeout(() => saved(true), 1000))}
        onOpenChange={act}
      />
      <GoalBar onLeave={act} />
    </div>
  );
}
