/*
 * Plays tool calls whose results are made up. Each call is announced, then logged as dispatched,
 * and then ended with an answer, in that order and under the same tool_use_id. The scenarios take
 * their calls from subjects filled with the user's own threads and a new picture, and differ in
 * whether the calls run in turn, together or until a long rest is over.
 */
import type { ToolCall } from '../resources/prompts';
import type { Conversation, Scenario } from './conversation';
import { addPicture } from './message-with-everything';
import { everySubject, type Findings, type PlayedCall, type Subject } from './played-calls';
import type { ToolAnswer } from './tools';

const CALL_MS = 100;

const failed: ToolAnswer = { outcome: 'error', text: 'That did not work: the device has no room left.' };
const cancelled: ToolAnswer = { outcome: 'cancelled', text: 'Cancelled.' };

/** Calls every tool, by subjects. Words in the message decide how the calls end, and if there is text between them. */
export const callEveryTool: Scenario = async (conversation) => {
  const { message } = conversation;
  const subjects = await findSubjects(conversation);
  const isSilent = message.includes('silent');
  // Comes before the loop, so `running` wins over `failed` and `cancelled`, which then have no
  // effect.
  if (message.includes('running')) return leaveRunning(conversation, subjects);
  for (const { why, calls } of subjects) {
    // With both words in the message, `failed` wins. Undefined lets each call keep its own result.
    const end = message.includes('failed') ? failed : message.includes('cancelled') ? cancelled : undefined;
    await play(conversation, calls, isSilent ? '' : why, end);
  }
  return conversation.say('Those are all the tools I know.');
};

/** Starts all calls at once. They run until the user stops the turn or steers a message into it. */
async function leaveRunning(conversation: Conversation, subjects: readonly Subject[]) {
  // Keeps each call with its played data, since both are needed to end it after the rest.
  const begun = [];
  for (const { why, calls: played } of subjects) {
    const { calls } = await conversation.announceTools(played, why, false);
    for (const [index, call] of calls.entries()) {
      dispatch(conversation, call, played[index]);
      begun.push({ call, played: played[index] });
    }
  }
  await conversation.rest(600);
  for (const { call, played } of begun) conversation.endTool(call.tool_use_id, resultOf(played));
  await conversation.say('Now all of that is done.');
}

/** Makes twenty calls of all kinds, one after the other and without text. */
export const callTwentyTools: Scenario = async (conversation) => {
  const subjects = await findSubjects(conversation);
  // Takes the first call of every subject, then every second one, up to the fourth. Subjects with
  // fewer calls are skipped: with 3 and 1 calls, round 0 gives two calls and rounds 1 and 2 give
  // one each.
  const mixed = Array.from({ length: 4 }, (_, round) => subjects.flatMap(({ calls }) => calls[round] ?? [])).flat();
  for (const call of mixed.slice(0, 20)) {
    await play(conversation, [call], '');
    // Together with the wait inside play, each call takes about 500 ms.
    await conversation.place.gateway.clock.wait(4 * CALL_MS, conversation.place.signal);
  }
  await conversation.say('Twenty calls.');
};

/** Announces calls and plays them one after the other. Their results are made up. */
export async function play(
  conversation: Conversation,
  played: readonly PlayedCall[],
  why: string,
  end?: ToolAnswer,
  mustAsk = false,
) {
  const { gateway, signal } = conversation.place;
  // One permission covers all the calls announced here. If it isn't granted, each call still ends,
  // with the permission as its answer, but none is dispatched.
  const { calls, permission } = await conversation.announceTools(played, why, mustAsk);
  for (const [index, call] of calls.entries()) {
    if (permission.outcome !== 'success') conversation.endTool(call.tool_use_id, permission);
    else {
      dispatch(conversation, call, played[index]);
      await gateway.clock.wait(CALL_MS, signal);
      // A given `end` replaces the result of every call in this batch.
      conversation.endTool(call.tool_use_id, end ?? resultOf(played[index]));
    }
  }
}

/** Plays calls all at once. `durations` has the time that each of them takes. */
export async function playTogether(
  conversation: Conversation,
  played: readonly PlayedCall[],
  why: string,
  durations: readonly number[] = [],
) {
  const { gateway, signal } = conversation.place;
  const { calls } = await conversation.announceTools(played, why, false);
  // The calls start together, so the durations decide the order in which they end: with `[300]`
  // and two calls, the second takes the default 100 ms and ends first.
  await Promise.all(
    calls.map(async (call, index) => {
      dispatch(conversation, call, played[index]);
      await gateway.clock.wait(durations[index] ?? CALL_MS, signal);
      conversation.endTool(call.tool_use_id, resultOf(played[index]));
    }),
  );
}

/**
 * Without a played call, or without a result in it, the text is `Done.` and the outcome is still a
 * success.
 */
export const resultOf = (played?: PlayedCall): ToolAnswer => ({
  outcome: 'success',
  text: played?.result ?? 'Done.',
  metadata: played?.metadata,
});

export function dispatch(conversation: Conversation, { tool_use_id }: ToolCall, played?: PlayedCall) {
  conversation.log('tool.dispatched', { tool_use_id, target: targetOf(conversation, played) });
}

function targetOf({ device, place }: Conversation, played?: PlayedCall) {
  // Calls that name no place to run, and all calls while no device is connected, count as run by
  // the gateway.
  if (!device || !played?.runs) return { type: 'gateway' };
  const { device_id } = device;
  if (played.runs === 'on the device') return { type: 'single', device_id };
  // A transfer needs a second device. If the user has no other, source and destination are the
  // same one.
  const other = place.devices.records.list(place.userId).find((one) => one.device_id !== device_id) ?? device;
  return { type: 'transfer', source_device_id: device_id, destination_device_id: other.device_id };
}

/** Returns the subjects, with references to things that exist. */
async function findSubjects({ place }: Conversation): Promise<Subject[]> {
  const { userId, threadId, threads } = place;
  const others = threads.records.list(userId).filter(({ id }) => id !== threadId);
  // Prefers an interactive thread in a project, then any other thread. If this is the user's only
  // thread, its own id is used, with no project.
  const thread = others.find(({ kind, project_id }) => kind === 'interactive' && project_id) ?? others[0];
  const findings: Findings = {
    thread: { id: thread?.id ?? threadId, projectId: thread?.project_id ?? null },
    subagentId: others.find(({ kind }) => kind === 'subagent')?.id,
    picture: await addPicture(place),
  };
  return everySubject(findings);
}
