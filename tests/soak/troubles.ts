import type { Relay } from '../app/relay';
import type { Dice } from '../simulation/dice';
import { wait } from './time';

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
  const pause = (low: number, high: number) => wait(dice.between(low, high), undefined, { signal: end.signal });
  async function goOn() {
    for (;;) {
      await pause(500, 4000);
      const trouble = dice.pickWeighted(troubles);
      tell(`network: ${trouble?.name}`);
      trouble?.begin(relay);
      await pause(100, 2500);
      relay.heal();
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
