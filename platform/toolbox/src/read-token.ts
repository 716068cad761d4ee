import { createHash } from 'node:crypto';
import type { BigIntStats } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';

/** Longer than the tick of the clock that changes are stamped with: two changes within one tick look the same. */
const CLOCK_TICK_MS = 20;

/** Examines a file once its state can no longer be mistaken for that of a change to come. */
export async function settledStat(examine: () => Promise<BigIntStats>): Promise<BigIntStats> {
  const stats = await examine();
  const age = Date.now() - Number(stats.ctimeMs);
  if (age < 0 || age > CLOCK_TICK_MS) return stats;
  await delay(CLOCK_TICK_MS - age + 1);
  return examine();
}

/** Names the state that a file is in. The change time also moves when a program puts the old size and time back. */
export function readToken(stats: BigIntStats): string {
  const state = [stats.ino, stats.size, stats.mtimeNs, stats.ctimeNs].join(' ');
  return createHash('sha256').update(state).digest('base64url').slice(0, 22);
}
