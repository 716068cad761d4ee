import { byUser } from '../server/feeds';
import type { Conversation, Scenario } from './conversation';
import { dispatch, resultOf } from './play-calls';
import { changes, files, type PlayedCall } from './played-calls';

const MESSAGES = 5000;
const TURNS = 100;

const playedCalls = [...files.calls, ...changes.calls];

/**
 * Adds five thousand messages at once, in a hundred turns. With "turn" in the message they are one turn, and with
 * "silent" the agent only uses tools.
 */
export const longHistory: Scenario = async (conversation) => {
  const { message } = conversation;
  const turns = message.includes('turn') ? 1 : TURNS;
  for (let number = 1; number < MESSAGES; number++) {
    if (turns > 1 && number % (MESSAGES / TURNS) === 0) ask(conversation, `Question ${number}: and then?`);
    else if (message.includes('silent')) step(conversation, '', playedCalls[number % playedCalls.length]);
    else stepOn(conversation, number);
  }
  await conversation.say('That was a long story.');
};

/** Takes this many steps at once, and then one more each second until it is stopped. */
export const walkOn =
  (steps: number): Scenario =>
  async (conversation) => {
    for (let number = 1; ; number++) {
      if (number > steps) await conversation.rest(1);
      stepOn(conversation, number);
    }
  };

function stepOn(conversation: Conversation, number: number) {
  step(conversation, wordsFor(number), number % 3 === 0 ? playedCalls[(number / 3) % playedCalls.length] : undefined);
}

function ask({ place, device }: Conversation, text: string) {
  const { userId, threadId, threads } = place;
  threads.addMessage(userId, threadId, {
    type: 'user.message',
    payload: { text, attachments: [], images: [] },
    provenance: device ? byUser(device.device_id) : { actor: 'system' },
  });
}

/** Adds one step of the agent to the thread at once, with its text and its tool call. */
export function step(conversation: Conversation, text: string, played?: PlayedCall) {
  const { gateway, userId, threadId, threads } = conversation.place;
  const event_id = gateway.newId();
  threads.addStep(userId, threadId, { event_id, text, answerTo: '' });
  if (!played) return;
  const { name, input } = played;
  const call = { tool_use_id: gateway.newId(), name, input };
  conversation.log('agent.tool_calls', { tool_uses: [{ ...call, tool_name: name }] }, event_id);
  dispatch(conversation, call, played);
  conversation.endTool(call.tool_use_id, resultOf(played));
}

const paragraphs = [
  'The path follows the river for a while, then it climbs through the wood.',
  'From the ridge one sees the whole valley, and on clear days the sea behind it.\n\n- bring water\n- mind the cows',
  'The hut is open from **May to October**. Its `opening-hours.md` says more.',
];

const wordsFor = (number: number) => `Step ${number}: ${paragraphs[number % paragraphs.length]}`;
