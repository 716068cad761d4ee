import { send } from '@vorn/gateway/test-client';
import type { Relay } from '../app/relay';
import type { Dice } from '../simulation/dice';
import { wait } from './time';

/** How often the network fails until it works for a while. On a busy machine, people would otherwise get nothing done. */
const FAILURES_IN_A_ROW = 8;
/** How long the network then works once the window is connected. */
const LULL_MS = 10_000;

interface Trouble {
  weight: number;
  name: string;
  begin(relay: Relay): void;
}

const troubles: readonly Trouble[] = [
  { weight: 4, name: 'all connections break off', begin: (relay) => relay.cut() },
  { weight: 3, name: 'nothing gets through', begin: (relay) => relay.hold() },
  {
    weight: 2,
    name: 'the gateway is out of reach',
    begin(relay) {
      relay.refuse();
      relay.cut();
    },
  },
];

/** Lets the network fail every few seconds. Returns what stops that. */
export function troubleNetwork(
  relay: Relay,
  dice: Dice,
  tell: (text: string) => void,
  longestMs = 2500,
): () => Promise<void> {
  const end = new AbortController();
  const waitFor = (ms: number) => wait(ms, undefined, { signal: end.signal });
  const pause = (low: number, high: number) => waitFor(dice.between(low, high));
  async function goOn() {
    for (let failures = 1; ; failures++) {
      await pause(500, 4000);
      const trouble = dice.pickWeighted(troubles);
      tell(`network: ${trouble?.name}`);
      trouble?.begin(relay);
      await pause(100, longestMs);
      relay.heal();
      if (failures % FAILURES_IN_A_ROW > 0) continue;
      while (!relay.soundWebSockets().includes('/ws/notifications')) await waitFor(100);
      await waitFor(LULL_MS);
    }
  }
  const ended = goOn().catch((error) => {
    relay.heal();
    if (!end.signal.aborted) throw error;
  });
  return () => {
    end.abort();
    return ended;
  };
}

/** Which requests get trouble with their answers: those that change something, and now and then any. */
const REQUESTS = ['^(POST|PUT|PATCH|DELETE) /api', '^(POST|PUT|PATCH|DELETE) /api', '^[A-Z]+ /api'];
const LONGEST_DELAY_MS = 20_000;

/**
 * Lets answers of the gateway get lost or come late, and requests take effect late. Returns what stops that.
 */
export function troubleAnswers(gateway: string, dice: Dice): () => Promise<void> {
  const end = new AbortController();
  const delay = () => dice.between(0, dice.hits(0.5) ? LONGEST_DELAY_MS : 2000);
  async function goOn() {
    for (;;) {
      await wait(dice.between(500, 4000), undefined, { signal: end.signal });
      const trouble = dice.pick([{ loseAnswer: true }, { answerDelayMs: delay() }, { delayMs: delay() }]);
      await send(`${gateway}/_faults`, 'POST', { match: dice.pick(REQUESTS), ...trouble });
    }
  }
  const ended = goOn().catch((error) => {
    if (!end.signal.aborted) throw error;
  });
  return async () => {
    end.abort();
    await ended;
    await send(`${gateway}/_faults`, 'DELETE');
  };
}
