import type { Conversation, Scenario } from './conversation';

/** Takes two seconds, since it pauses after every 500 lines. */
const COUNT_LINES = `for n in $(seq 5000); do
  printf '\\e[3%dmline %d\\e[0m\\n' $((n % 6 + 1)) $n
  [ $((n % 500)) -ne 0 ] || sleep 0.2
done`;

/** Runs a command that prints much, and takes long enough to become a job. */
export const longCommand: Scenario = (conversation) =>
  startJob(conversation, { command: COUNT_LINES }, 'I count to five thousand, in colour.');

/** Runs the text after the scenario's name as a job. */
export const ownCommand: Scenario = (conversation) =>
  startJob(conversation, { command: conversation.order, wait_seconds: 0.1 }, 'That takes a while.');

async function startJob(conversation: Conversation, input: { command: string; wait_seconds?: number }, words: string) {
  const { outcome } = await conversation.callTool('bash', input, words);
  await conversation.say(outcome === 'success' ? 'I tell you when it is done.' : 'That did not work.');
}
