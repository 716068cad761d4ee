import type { Goal } from '../resources/goals';
import type { Scenario } from './conversation';

/** The fields of a goal that the turn leaves in each state. */
const endings: Partial<Record<Goal['state'], Partial<Goal>>> = {
  evaluating: {},
  escalated: { last_eval_verdict: 'not_met', last_eval_rationale: 'Only you know whether the last file may go.' },
  paused: {},
  out_of_budget: {},
  failed: { last_eval_verdict: 'not_met', last_eval_rationale: 'The last file cannot be moved.' },
  cancelled: {},
};

/**
 * Sets a goal, unless the thread has one, and reaches it at the second attempt. The name of another state, as in "goal
 * paused", leaves the goal in that state.
 */
export const pursueGoal: Scenario = async (conversation) => {
  const { goals, userId, threadId } = conversation.place;
  const agent = { actor: 'agent' } as const;
  const objective = 'A tidy folder';
  /** Does nothing if the user has cancelled the goal meanwhile. */
  const change = (changes: Partial<Goal>) => {
    const goal = goals.currentOf(userId, threadId);
    if (goal) goals.change(userId, goal.id, changes, agent);
  };

  await conversation.callOwnTool('set_goal', { objective }, 'I set myself a goal.', () => {
    if (!goals.currentOf(userId, threadId)) goals.set(userId, threadId, objective, agent);
    return { outcome: 'success', text: 'Set.' };
  });
  await conversation.say('When is it reached? When no file lies about.');
  if (!goals.currentOf(userId, threadId)?.success_conditions) change({ success_conditions: ['No file lies about'] });
  await conversation.say('I have tidied up. Is that enough?');
  change({ state: 'evaluating' });
  await conversation.say('There is one file left.');
  for (const [state, told] of Object.entries(endings)) {
    if (conversation.message.includes(state)) return change({ ...told, state: state as Goal['state'] });
  }
  change({ state: 'executing', last_eval_verdict: 'not_met', last_eval_rationale: 'One file is left.' });
  await conversation.say('Now that one is gone as well.');
};
