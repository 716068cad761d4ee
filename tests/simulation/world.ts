/*
 * Joins a gateway that keeps its data in memory to the objects that control a run: the gateway,
 * the journal and the caller share one VirtualTime, the dice also supply the gateway's random
 * numbers, and quickFetch takes the place of any in-process fetch.
 */
import { connectInProcess } from '@vorn/gateway/in-process';
import { startGateway } from '@vorn/gateway/start-gateway';
import type { Dice } from './dice';
import { Journal } from './journal';
import type { World } from './network';
import { quickFetch } from './quick-fetch';
import { VirtualTime } from './virtual-time';

/** Starts a gateway for one run, with virtual time and chance. */
export async function startWorld(dice: Dice): Promise<World & { end(): Promise<void> }> {
  const time = new VirtualTime();
  const gateway = await startGateway({
    port: 0,
    data: 'memory',
    clock: time,
    random: dice.next,
    pingIntervalMs: 60_000,
  });
  return {
    dice,
    time,
    journal: new Journal(time),
    url: gateway.url,
    way: { ...connectInProcess(gateway), fetch: quickFetch(gateway) },
    end: () => gateway.close(),
  };
}
