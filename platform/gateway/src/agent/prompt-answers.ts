import type { Request } from '../resources/prompts';
import { type Fields, isListOf, isOneOf, isText } from '../server/fields';
import type { Scenario } from './conversation';
import type { ToolAnswer } from './tools';

/** What a person answered. */
export interface Answer {
  /** The answer in the thread's log. */
  record: object;
  /** The answer for the agent. Unless the outcome is "success", the agent doesn't do what it asked for. */
  answer: ToolAnswer;
}

export function readAnswer({ kind, payload }: Request, response: Fields, isCancelled: boolean): Answer {
  switch (kind) {
    case 'ask_user': {
      const isAnswer = (value: unknown) => value === null || isText(value) || isListOf(isText)(value);
      return answerQuestions(response.need('answers', isListOf(isAnswer)).map((answer) => answer ?? ''));
    }
    case 'tool_approval': {
      const decision = isCancelled ? 'deny' : response.need('action', isOneOf('allow', 'deny'));
      return {
        record: { decisions: payload.tools.map(({ tool_use_id }) => ({ tool_use_id, decision, reason: null })) },
        answer:
          decision === 'allow'
            ? { outcome: 'success', text: 'The user allowed this.' }
            : { outcome: 'cancelled', text: 'The user did not allow this.' },
      };
    }
    case 'integration_connect': {
      const status = response.need('status', isOneOf('connected', 'cancelled'));
      const outcome = status === 'connected' ? 'success' : 'cancelled';
      return { record: { response: { status } }, answer: { outcome, text: status } };
    }
  }
}

/** Returns the answers to questions. An empty list means that the asker has withdrawn them. */
export function answerQuestions(answers: (string | string[])[]): Answer {
  const texts = answers.map((answer) => [answer].flat().join(', '));
  const metadata = { type: 'ask_user', answers: texts };
  return { record: { response: { answers } }, answer: { outcome: 'success', text: texts.join('\n'), metadata } };
}

/** Goes on after an answer to a prompt from before a restart of the gateway, whose scenario is gone. */
export const goOnAfter =
  ({ kind, payload }: Request, answer: ToolAnswer): Scenario =>
  async (conversation) => {
    if (kind === 'tool_approval') for (const call of payload.tools) await conversation.runTool(call, answer);
    else conversation.endTool(payload.tool_use_id, answer);
    await conversation.say(
      answer.outcome === 'success' ? 'Thank you, I go on from there.' : 'Then I leave it at that.',
    );
  };
