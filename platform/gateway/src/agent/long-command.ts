import type { Scenario } from './conversation';

/** Takes two seconds, as it rests after each 500 lines. */
const COUNT_LINES = `for n in $(seq 5000); do
  printf '\\e[3%dmline %d\\e[0m\\n' $((n % 6 + 1)) $n
  [ $((n % 500)) -ne 0 ] || sleep 0.2
done`;

/** A command that prints much and takes so long that it becomes a job. What follows "command" is run in its place. */
export const longCommand: Scenario = async (conversation) => {
  const [, own] = /^command\s+(\D.*)/is.exec(conversation.message.trim()) ?? [];
  const { outcome } = own
    ? await conversation.callTool('bash', { command: own, wait_seconds: 0.1 }, 'That takes a while.')
    : await conversation.callTool('bash', { command: COUNT_LINES }, 'I count to five thousand, in colour.');
  await conversation.say(outcome === 'success' ? 'I tell you when it is done.' : 'That did not work.');
};
