/*
 * Chooses what the agent does from the first word of a message, and defines the short scenarios
 * that need no file of their own. A message goes through answerTo, which looks up its scenario in
 * the map, stores the message in the conversation and then starts the scenario. Many scenarios
 * read further words from that stored message, such as a number of seconds or the name of a
 * service. Unknown words lead to a default, whereas a lookup by name fails with an error.
 */
import { offers } from '../resources/integration-offer';
import { models } from '../resources/models';
import { GatewayError } from '../server/gateway-error';
import { startCommands, work } from './at-work';
import { askServices } from './cards/ask-services';
import { askForConsent } from './consents';
import type { Scenario } from './conversation';
import { editOften, takeNote, useTenTools } from './files';
import { automate, setTimer } from './for-later';
import { longAnswer } from './long-answer';
import { longCommand, ownCommand } from './long-command';
import { longEdits } from './long-edits';
import { longHistory, walkOn } from './long-history';
import { lookAround } from './look-around';
import { messageWithEverything } from './message-with-everything';
import { openThings } from './open-things';
import { callEveryTool, callTwentyTools } from './play-calls';
import { pursueGoal } from './pursue-goal';
import { oneQuestion, openQuestion, questionToColleague, severalQuestions } from './questions';
import { runCommand, showRepository } from './repository';

/**
 * These three calls are shared by the scenarios that ask for permission.
 */
const time = { name: 'bash', input: { command: 'date' } };
const here = { name: 'list_files', input: { path: '.' } };
const home = { name: 'list_files', input: { path: '~' } };

const askForTool: Scenario = async (conversation) => {
  await conversation.callTools([home], 'May I look into your home folder?');
  await conversation.say('That was all.');
};

/**
 * Passes three calls at once, unlike askAgain, which makes two requests one after the other.
 */
const askForThreeTools: Scenario = async (conversation) => {
  await conversation.callTools([time, here, home], 'May I look around, and at the clock?');
  await conversation.say('That was all.');
};

/** Asks for permission a second time after the first answer. */
const askAgain: Scenario = async (conversation) => {
  await conversation.callTools([here], 'May I look around?');
  await conversation.callTools([time], 'And at the clock?');
  await conversation.say('That was all.');
};

const connectServer: Scenario = async (conversation) => {
  // A message with "without" in it, as in "server without address", connects with null in place of
  // a URL.
  const url = conversation.message.includes('without') ? null : 'https://cranes.example/mcp';
  const cranes = { slug: 'harbour-cranes', display_name: 'Harbour cranes' };
  const { outcome } = await conversation.connect(cranes, 'For that I need the cranes.', { url });
  await conversation.say(outcome === 'success' ? 'Thank you, now I can use them.' : 'Then I go on without them.');
};

const connectService: Scenario = async (conversation) => {
  const { integrations, userId } = conversation.place;
  // Only services that don't work for this user yet are left, in the order of the offers.
  const [first, ...others] = offers.filter(({ slug }) => !integrations.works(userId, slug));
  // Searching the others is enough, because the first is taken anyway if none of them is named.
  // The message is put in lower case to match the slugs, so "connect GitHub" finds "github" if
  // that is still on offer.
  const wanted = others.find(({ slug }) => conversation.message.toLowerCase().includes(slug)) ?? first;
  // Reached only when no offer is left, since otherwise there is at least a first one.
  if (!wanted) return conversation.say('Everything is connected already.');
  const { outcome } = await conversation.connect(wanted, `For that I need ${wanted.display_name}.`);
  return conversation.say(outcome === 'success' ? 'Thank you, now I can use it.' : 'Then I go on without it.');
};

/** Rests for the number of seconds in the message, as in "sleep 5". */
const sleep: Scenario = async (conversation) => {
  // Takes the first run of digits: "sleep 90 or 100" gives 90. Without digits it is 600 seconds,
  // which is ten minutes.
  const seconds = Number(/\d+/.exec(conversation.message)?.[0] ?? 600);
  await conversation.sleep(seconds, 'I rest until you need me.');
  await conversation.say('Good morning.');
};

/**
 * Says something first, so that the error comes in the middle of a turn that has already begun.
 */
const fail: Scenario = async (conversation) => {
  await conversation.say('I try.');
  throw new GatewayError(503, 'MODEL_OVERLOADED', 'The model did not answer.');
};

/** Breaks off in the middle of a step and writes it again, as models sometimes do. */
const startOver: Scenario = (conversation) =>
  conversation.say('Once more, and in other words: it rains.', 'The weather today can be described as');

const switchModel: Scenario = async (conversation) => {
  const { threads, userId, threadId } = conversation.place;
  await conversation.say('This is hard. Someone else should have a look.');
  // The first model in the list that the thread doesn't use at the moment.
  const other = models.find(({ model_id }) => model_id !== conversation.thread.model_id);
  // Stored before the next sentence, so that the thread already has the new model when that one
  // introduces itself.
  threads.records.change(userId, threadId, { model_id: other?.model_id });
  await conversation.say(`Hello, here is ${other?.name}.`);
};

const compact: Scenario = async (conversation) => {
  await conversation.say('We have talked a lot. I sum it up for myself.');
  // Written between the two sentences, so that the log has messages on both sides of the marker.
  conversation.log('compaction.marker', { recovery_count: 0 });
  await conversation.say('Now there is room again.');
};

/**
 * Makes a scenario from what the subagent is to do. Without "act", as for "subagent" in the map,
 * that is left to the conversation.
 */
const sendOut =
  (act?: Scenario): Scenario =>
  async (conversation) => {
    await conversation.sendOut('scout', 'Look at the folder', 'I send someone out.', act);
    await conversation.say('I wait for what the scout finds.');
  };

/** The scenarios, by the first word of a message. */
const scenarios = new Map<string, Scenario>([
  ['look', lookAround],
  ['write', longAnswer],
  ['markdown', messageWithEverything],
  ['rewrite', startOver],
  ['tools', useTenTools],
  ['note', takeNote],
  ['open', openThings],
  ['revise', editOften],
  ['approval', askForTool],
  ['approvals', askForThreeTools],
  ['again', askAgain],
  ['question', oneQuestion],
  ['questions', severalQuestions],
  ['reply', openQuestion],
  ['colleague', questionToColleague],
  ['connect', connectService],
  ['server', connectServer],
  ['command', longCommand],
  ['calls', callEveryTool],
  ['twenty', callTwentyTools],
  ['cards', askServices],
  ['long', longHistory],
  ['consent', askForConsent],
  ['sleep', sleep],
  ['error', fail],
  ['model', switchModel],
  ['compact', compact],
  ['subagent', sendOut()],
  ['wanderer', sendOut(walkOn(1000))],
  ['goal', pursueGoal],
  ['timer', setTimer],
  ['automation', automate],
  ['edits', longEdits],
  ['work', work],
  ['job', ownCommand],
  ['jobs', startCommands],
  ['repository', showRepository],
  ['run', runCommand],
]);

/**
 * Strict, unlike scenarioFor: the name must match a key exactly, and the error lists the valid
 * ones.
 */
export function findScenario(name: string): Scenario {
  const scenario = scenarios.get(name);
  if (scenario) return scenario;
  throw new GatewayError(400, 'INVALID_REQUEST', `There are the scenarios ${[...scenarios.keys()].join(', ')}.`);
}

/**
 * The default is worked out when answerTo is called, not when the scenario starts. A caller that
 * passes a scenario skips the lookup, and the message's first word then doesn't matter.
 */
export const answerTo =
  (message: string, scenario = scenarioFor(message)): Scenario =>
  (conversation) => {
    // Has to come before the scenario starts, because scenarios read their options from here.
    conversation.message = message;
    return scenario(conversation);
  };

function scenarioFor(message: string): Scenario {
  // "  Run git status" gives "run". Only whitespace ends the word, so "run," isn't found and falls
  // back to the default, as does an empty message.
  const [word = ''] = message.trim().toLowerCase().split(/\s/, 1);
  return scenarios.get(word) ?? lookAround;
}
