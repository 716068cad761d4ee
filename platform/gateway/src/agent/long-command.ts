import type { Scenario } from './conversation';

const LINES = 5000;
const LINES_PER_PIECE = 500;

/** Takes two seconds, as it rests after each 500 lines. */
export const COUNT_LINES = `for n in $(seq ${LINES}); do
  printf '\\e[3%dmline %d\\e[0m\\n' $((n % 6 + 1)) $n
  [ $((n % ${LINES_PER_PIECE})) -ne 0 ] || sleep 0.2
done`;

/** The same in JavaScript, a piece between two rests. */
export function* countLines() {
  for (let first = 1; first <= LINES; first += LINES_PER_PIECE) {
    const numbers = Array.from({ length: LINES_PER_PIECE }, (_, index) => first + index);
    yield numbers.map((n) => `\x1b[3${(n % 6) + 1}mline ${n}\x1b[0m\n`).join('');
  }
}

/** A command that prints much and takes so long that it becomes a job. */
export const longCommand: Scenario = async (conversation) => {
  await conversation.callTool('bash', { command: COUNT_LINES }, 'I count to five thousand, in colour.');
  await conversation.say('I tell you when it is done.');
};
