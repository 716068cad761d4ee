/*
 * Keeps the goals of threads and moves them from state to state, on request of the user or on
 * behalf of the agent. Changes go through one private method, which saves the goal and appends it
 * to the thread's log together with who caused it. That a thread has no second live goal is
 * checked by the route that creates goals, not by the class.
 */
import { byUser, type Provenance } from '../server/feeds';
import { isListOf, isText, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Records } from '../server/records';
import type { Threads } from './threads';

/** A goal of a thread. Reaching it can take several turns. */
export interface Goal {
  id: string;
  task_id: string;
  objective: string;
  success_conditions: readonly string[] | null;
  /**
   * Three of these count as live, see liveStates. A paused goal is not live, so it doesn't keep
   * the user from setting a new one, but it can still be cancelled.
   */
  state: 'executing' | 'evaluating' | 'completed' | 'out_of_budget' | 'escalated' | 'paused' | 'cancelled' | 'failed';
  max_usd: number | null;
  last_eval_verdict: 'met' | 'not_met' | null;
  last_eval_rationale: string | null;
  result_summary: string | null;
  updated_at: string;
}

/** The states in which the agent still works on a goal. */
const liveStates: readonly Goal['state'][] = ['executing', 'evaluating', 'escalated'];

export class Goals {
  readonly records: Records<Goal>;

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
  ) {
    this.records = new Records<Goal>(gateway, {
      name: 'goals',
      id: (goal) => goal.id,
      missing: ['GOAL_NOT_FOUND', 'This goal no longer exists.'],
    });
    this.records.belongTo(threads.records, ({ task_id }) => task_id);
  }

  /** Returns the goal that the thread is working towards, if any. */
  currentOf(userId: string, threadId: string): Goal | undefined {
    return this.records.list(userId).find(({ task_id, state }) => task_id === threadId && liveStates.includes(state));
  }

  /**
   * Doesn't look for a current goal. A caller has to do that first, as the POST route does, or the
   * thread ends up with two.
   */
  set(userId: string, task_id: string, objective: string, provenance: Provenance): Goal {
    return this.#put(
      userId,
      {
        id: this.gateway.newId(),
        task_id,
        objective,
        success_conditions: null,
        state: 'executing',
        max_usd: null,
        last_eval_verdict: null,
        last_eval_rationale: null,
        result_summary: null,
      },
      provenance,
    );
  }

  change(userId: string, id: string, changes: Partial<Goal>, provenance: Provenance): Goal {
    return this.#put(userId, { ...this.records.get(userId, id), ...changes }, provenance);
  }

  /** Resumes a waiting goal after a message of the user, who may have answered its question. */
  goOn(userId: string, threadId: string) {
    const goal = this.currentOf(userId, threadId);
    // Only evaluating and escalated goals change here, because currentOf finds no paused or
    // finished ones. Skipping a goal that is executing already avoids a log entry that tells
    // nothing new.
    if (goal && goal.state !== 'executing') this.change(userId, goal.id, { state: 'executing' }, { actor: 'agent' });
  }

  /** Marks the thread's goal as reached, when the agent has nothing more to do. */
  reach(userId: string, threadId: string) {
    const goal = this.currentOf(userId, threadId);
    // Also covers a thread without a goal, where the state is undefined. A goal that is evaluating
    // or escalated stays as it is.
    if (goal?.state !== 'executing') return;
    const changes = { state: 'completed', last_eval_verdict: 'met', result_summary: 'All steps are done.' } as const;
    this.change(userId, goal.id, changes, { actor: 'agent' });
  }

  /** Saves a goal. Clients learn of it from the thread's log. */
  #put(userId: string, content: Omit<Goal, 'updated_at'>, provenance: Provenance): Goal {
    // Takes the record apart because the log names the id goal_id and leaves out task_id and
    // updated_at. The return statement puts the same fields together again.
    const { updated_at, id, task_id, ...goal } = this.records.put(userId, content);
    this.threads.feeds.append(task_id, { type: 'goal.changed', payload: { goal_id: id, ...goal }, provenance });
    return { ...goal, id, task_id, updated_at };
  }
}

export function serveGoals({ http }: Gateway, goals: Goals, threads: Threads) {
  http.on('POST /api/goals task_id objective', ({ body }, { userId, deviceId }) => {
    const threadId = threads.records.get(userId, body.need('task_id', isUuid)).id;
    if (goals.currentOf(userId, threadId)) {
      throw new GatewayError(409, 'GOAL_EXISTS', 'This thread works towards a goal already.');
    }
    return goals.set(userId, threadId, body.need('objective', isText), byUser(deviceId));
  });

  http.on('PATCH /api/goals/{id} objective success_conditions -', ({ params, body }, { userId, deviceId }) => {
    const changes = {
      ...(body.has('objective') && { objective: body.need('objective', isText) }),
      ...body.given({ success_conditions: isListOf(isText) }),
    };
    // An empty change returns the goal as it is, without saving it or adding to the log.
    if (Object.keys(changes).length === 0) return goals.records.get(userId, params.id);
    return goals.change(userId, params.id, changes, byUser(deviceId));
  });

  http.on('POST /api/goals/{id}/cancel', ({ params }, { userId, deviceId }) => {
    const goal = goals.records.get(userId, params.id);
    // Cancelling a goal that has ended is no error: a completed or cancelled goal comes back
    // unchanged, and its outcome isn't overwritten.
    if (goal.state !== 'paused' && !liveStates.includes(goal.state)) return goal;
    return goals.change(userId, params.id, { state: 'cancelled' }, byUser(deviceId));
  });
}
