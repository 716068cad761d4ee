/*
 * Turns a person's reply to an open prompt into what the log records and a scenario with which the
 * agent goes on. Reading the reply only checks it and builds both parts; tools are ended or run
 * when the scenario is played. Each scenario first settles the tool calls that the prompt belongs
 * to and then says a closing sentence.
 */
import { type Fields, isListOf, isOneOf, isText } from '../frame/fields';
import type { Questions, Request } from '../resources/prompts';
import type { Scenario } from './conversation';
import { isToolName } from './tools';

/** What a person's answer comes to. */
export interface Answer {
  /** What the thread's log says of it. */
  record: object;
  /** How the agent takes up the thread again. */
  goOn: Scenario;
}

/**
 * Only an approval heeds the cancel flag: it then counts as denied, and no action is read from the
 * response. The other kinds need their field either way.
 */
export function readAnswer(request: Request, response: Fields, isCancelled: boolean): Answer {
  switch (request.kind) {
    case 'ask_user': {
      const isAnswer = (value: unknown) => value === null || isText(value) || isListOf(isText)(value);
      const answers = response.need('answers', isListOf(isAnswer));
      // A skipped question becomes an empty text and keeps its place, so answers still line up
      // with the questions.
      return answerQuestions(
        request,
        answers.map((answer) => answer ?? ''),
      );
    }
    case 'tool_approval':
      return decideOn(request.payload.tools, isCancelled ? 'deny' : response.need('action', isOneOf('allow', 'deny')));
    case 'integration_connect': {
      const status = response.need('status', isOneOf('connected', 'cancelled'));
      return {
        record: { response: { status } },
        async goOn(conversation) {
          const outcome = status === 'connected' ? 'success' : 'cancelled';
          conversation.endTool(request.payload.tool_use_id, outcome, status);
          await conversation.say(status === 'connected' ? 'Connected, thank you.' : 'Then I go on without it.');
        },
      };
    }
  }
}

/** No answers at all withdraw the questions. */
export function answerQuestions({ payload }: Questions, answers: (string | string[])[]): Answer {
  // A choice of several becomes one text: "Green", a list of "English" and "German", and a skipped
  // question give "Green", "English, German" and an empty text.
  const texts = answers.map((answer) => [answer].flat().join(', '));
  return {
    record: { response: { answers } },
    async goOn(conversation) {
      conversation.endTool(payload.tool_use_id, 'success', texts.join('\n'), { type: 'ask_user', answers: texts });
      // Skipped questions drop out of the spoken sentence only. If nothing is left, the agent says
      // that it goes on without an answer.
      const given = texts.filter(Boolean).join(', ');
      await conversation.say(given ? `Thank you. I go on with "${given}".` : 'Then I go on without an answer.');
    },
  };
}

function decideOn(
  tools: Extract<Request, { kind: 'tool_approval' }>['payload']['tools'],
  decision: 'allow' | 'deny',
): Answer {
  // One decision covers the whole request, and the log repeats it for each tool.
  return {
    record: { decisions: tools.map(({ tool_use_id }) => ({ tool_use_id, decision, reason: null })) },
    async goOn(conversation) {
      const { device } = conversation;
      // Tools run one after another in the order of the request. Each gets an end even if it can't
      // run, and a denial is checked first, so it needs neither a known tool nor a device.
      for (const { tool_use_id, name, input } of tools) {
        if (decision === 'deny') conversation.endTool(tool_use_id, 'cancelled', 'The user did not allow this.');
        else if (!isToolName(name)) conversation.endTool(tool_use_id, 'error', `I have no tool "${name}" here.`);
        else if (!device) conversation.endTool(tool_use_id, 'error', 'None of your devices is connected.');
        else await conversation.runTool(device, { tool_use_id, name, input });
      }
      await conversation.say(decision === 'allow' ? 'Thank you, that is done.' : 'All right, I leave it as it is.');
    },
  };
}
