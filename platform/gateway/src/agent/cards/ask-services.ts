/*
 * Plays calls to connected services, with prepared answers, in a conversation. The first word of
 * the order picks the path: `askServices` looks it up in `specials`, then compares it with the
 * service names, and otherwise goes through the services one after another. Calls are built from
 * the clock's time when a path starts, so the ages in their answers are relative to the moment of
 * asking.
 */
import type { Conversation, Scenario } from '../conversation';
import { step } from '../long-history';
import { play, playTogether } from '../play-calls';
import { files } from '../played-calls';
import { ask, HOUR } from './answer';
import { breakFields } from './break-fields';
import { outright, reportedErrors, withoutWords } from './failures';
import { pullRequestRow } from './github';
import { cardCalls, services } from './services';

/** Asks all connected services, or the one that the message names. Other words make answers slow, odd or failing. */
export const askServices: Scenario = async (conversation) => {
  const [how = ''] = conversation.order.toLowerCase().split(/\s/, 1);
  const special = specials.get(how);
  if (special) return special(conversation);

  const now = conversation.place.gateway.clock.now();
  // A name must match in full: "github" finds GitHub, while "git" finds nothing and so leads to
  // all services.
  const named = [...services].filter(([name]) => name.toLowerCase() === how);
  for (const [name, calls] of named.length > 0 ? named : services) {
    await play(conversation, calls(now), `I ask ${name}.`);
  }
  return conversation.say('That is what they know.');
};

/** Asks for three lists at once. Their answers arrive one after the other. */
const askSlowly: Scenario = async (conversation) => {
  const now = conversation.place.gateway.clock.now();
  // The first numbers are 100, 200 and 300, so the lists hold 100–107, 200–207 and 300–307 and
  // share no pull request.
  const lists = ['trail-map', 'huts', 'bridges'].map((repo, index) =>
    listPullRequests(now, repo, 100 * (index + 1), 8),
  );
  await playTogether(conversation, lists, 'I look into three repositories.', [100, 2000, 5000]);
  await conversation.say('There is a lot to read.');
};

/**
 * The last two rounds use the same good calls; the answer that is passed to `play` with them is
 * what differs.
 */
const failToAsk: Scenario = async (conversation) => {
  const calls = cardCalls(conversation.place.gateway.clock.now());
  await play(conversation, reportedErrors, 'I ask all of them.');
  await play(conversation, calls, 'I ask again.', outright);
  await play(conversation, calls, 'And once more.', withoutWords);
  await conversation.say('Nobody knows anything today.');
};

const hearNonsense: Scenario = async (conversation) => {
  for (const call of cardCalls(conversation.place.gateway.clock.now())) {
    await playTogether(conversation, breakFields(call), 'The answers are odd.');
  }
  await conversation.say('I cannot make much of that.');
};

const MANY = 200;

/** Adds 200 answers at once. There is text between them, since clients would join lists without any into one card. */
const askOften: Scenario = async (conversation) => {
  const now = conversation.place.gateway.clock.now();
  // `order` still begins with "many" here, so "plain" is looked for anywhere in it.
  const isPlain = conversation.order.includes('plain');
  for (let number = 0; number < MANY; number++) {
    // The numbers do not overlap: the first repository gets 0–49, the second 50–99 and the last
    // 9950–9999.
    const call = isPlain ? files.calls[1] : listPullRequests(now, `map-${number}`, 50 * number, 50);
    step(conversation, `Repository ${number + 1}:`, call);
  }
  await conversation.say('Those were all of them.');
};

function listPullRequests(now: number, repo: string, first: number, count: number) {
  // Ages grow by an hour per row, so the newest comes first. Comments count from 0 to 6 and then
  // start again.
  const items = Array.from({ length: count }, (_, index) =>
    pullRequestRow(now, {
      number: first + index,
      title: `Mend path ${first + index}`,
      author: 'robin-maas',
      age: (index + 1) * HOUR,
      comments: index % 7,
      checks: 'passing',
    }),
  );
  return ask('github_list_pull_requests', { owner: 'example', repo }, { items });
}

const specials: ReadonlyMap<string, (conversation: Conversation) => Promise<unknown>> = new Map([
  ['slow', askSlowly],
  ['failed', failToAsk],
  ['broken', hearNonsense],
  ['many', askOften],
]);
