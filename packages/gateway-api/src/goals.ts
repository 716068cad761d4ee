/*
 * Creates, edits and cancels the goal that a thread's agent works towards. Each request returns
 * the goal from the gateway's reply, checked and renamed by `GoalResponseSchema`, so a caller can
 * replace its copy with the result. `isGoalLive` makes no request and judges by the state alone.
 */
import { apiPath } from './api-path';
import type { HttpPort } from './http-port';
import { nullable, nullableString } from './wire';
import { z } from './z';

/**
 * Both the type and the schema derive from this list. A state added here doesn't count as live
 * until `LIVE_GOAL_STATES` names it too.
 */
export const GOAL_STATES = [
  'executing',
  'evaluating',
  'completed',
  'out_of_budget',
  'escalated',
  'paused',
  'cancelled',
  'failed',
] as const;
type GoalState = (typeof GOAL_STATES)[number];

/** The states in which the agent still pursues the goal. */
export const LIVE_GOAL_STATES: readonly GoalState[] = ['executing', 'evaluating', 'escalated'];

/** What a thread's agent is to reach before it stops. */
export const GoalResponseSchema = z
  .object({
    id: z.string(),
    task_id: nullableString,
    objective: z.string(),
    success_conditions: nullable(z.array(z.string())),
    state: z.enum(GOAL_STATES).catch('executing'),
    max_usd: nullable(z.number()),
    last_eval_verdict: nullable(z.enum(['met', 'not_met'])),
    last_eval_rationale: nullableString,
    result_summary: nullableString,
  })
  .transform((wire) => ({
    id: wire.id,
    threadId: wire.task_id,
    objective: wire.objective,
    successConditions: wire.success_conditions,
    state: wire.state,
    /** What the agent may spend on it. */
    maxUsd: wire.max_usd,
    lastEvalVerdict: wire.last_eval_verdict,
    lastEvalRationale: wire.last_eval_rationale,
    resultSummary: wire.result_summary,
  }));
export type Goal = z.infer<typeof GoalResponseSchema>;

async function create(http: HttpPort, threadId: string, objective: string): Promise<Goal> {
  return GoalResponseSchema.parse(await http.json('POST', '/api/goals', { task_id: threadId, objective }));
}

async function patch(
  http: HttpPort,
  id: string,
  edit: { objective?: string; successConditions?: readonly string[] },
): Promise<Goal> {
  // A member that the caller leaves out is undefined here, while an empty list of conditions is
  // passed on as a list.
  const body = { objective: edit.objective, success_conditions: edit.successConditions };
  return GoalResponseSchema.parse(await http.json('PATCH', apiPath`/api/goals/${id}`, body));
}

async function cancel(http: HttpPort, id: string): Promise<Goal> {
  return GoalResponseSchema.parse(await http.json('POST', apiPath`/api/goals/${id}/cancel`));
}

/**
 * The schema reads an unknown state as 'executing', so such a goal counts as live. Null and
 * undefined don't.
 */
export function isGoalLive(goal: Pick<Goal, 'state'> | null | undefined) {
  return !!goal && LIVE_GOAL_STATES.includes(goal.state);
}

export const goals = Object.freeze({ cancel, create, patch });
