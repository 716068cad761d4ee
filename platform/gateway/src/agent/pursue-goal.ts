import type { Goal } from '../resources/goals';
import type { Scenario } from './conversation';

/** Sets itself a goal, unless the thread has one, and reaches it at the second attempt. */
export const pursueGoal: Scenario = async (conversation) => {
  const { goals, userId, threadId } = conversation.place;
  const agent = { actor: 'agent' } as const;
  const objective = 'A tidy folder';
  /** The user may have cancelled it meanwhile. */
  const change = (changes: Partial<Goal>) => {
    const goal = goals.currentOf(userId, threadId);
    if (goal) goals.change(userId, goal.id, changes, agent);
  };

  await conversation.callOwnTool('set_goal', { objective }, 'I set myself a goal.', () => {
    if (!goals.currentOf(userId, threadId)) goals.set(userId, threadId, objective, agent);
    return { outcome: 'success', text: 'Set.' };
  });
  await conversation.say('I have tidied up. Is that enough?');
  change({ state: 'evaluating' });
  await conversation.say('There is one file left.');
  change({ state: 'executing', last_eval_verdict: 'not_met', last_eval_rationale: 'One file is left.' });
  await conversation.say('Now that one is gone as well.');
};
