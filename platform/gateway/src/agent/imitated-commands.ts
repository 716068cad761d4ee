import type { Clock } from '../frame/clock';
import { COUNT_LINES, countLines } from './long-command';

const PAUSE_MS = 200;
const NOT_FOUND = 127;

/** What the scenarios' commands print, in pieces with a pause after each. */
const imitations = new Map<string, (clock: Clock) => Iterable<string>>([
  [COUNT_LINES, countLines],
  ['date', (clock) => [`${new Date(clock.now())}\n`]],
]);

/** Stands in for toolboxes that can't run commands yet. */
export async function imitateCommand(
  command: string,
  { clock, signal, onOutput }: { clock: Clock; signal: AbortSignal; onOutput(text: string): void },
): Promise<number> {
  const print = imitations.get(command);
  if (!print) {
    onOutput("This device can't run commands.\n");
    return NOT_FOUND;
  }
  for (const piece of print(clock)) {
    onOutput(piece);
    await clock.wait(PAUSE_MS, signal);
  }
  return 0;
}
