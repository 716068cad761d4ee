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
export function troubleNetwork(relay: Relay, dice: Dice, tell: (text: string) => void): () => Promise<void> {
  const end = new AbortController();
  const waitFor = (ms: number) => wait(ms, undefined, { signal: end.signal });
  const pause = (low: number, high: number) => waitFor(dice.between(low, high));
  async function goOn() {
    for (let failures = 1; ; failures++) {
      await pause(500, 4000);
      const trouble = dice.pickWeighted(troubles);
      tell(`network: ${trouble?.name}`);
      trouble?.begin(relay);
      await pause(100, 2500);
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
