import { createHash } from 'node:crypto';
import type { BigIntStats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';
import { onDisk } from './paths';

/** Longer than the tick of the clock that changes are stamped with: two changes within one tick look the same. */
const CLOCK_TICK_MS = 20;
const COARSE_TICK_MS = 2000;
const SECOND_NS = 1_000_000_000n;

/** Some disks keep the time of a change to the second or two. */
export function hasCoarseClock(stats: BigIntStats): boolean {
  return stats.ctimeNs % SECOND_NS === 0n;
}

/** Examines a file once its state can no longer be mistaken for that of a change to come. */
export async function settledStat(examine: () => Promise<BigIntStats>): Promise<BigIntStats> {
  const stats = await examine();
  const tick = hasCoarseClock(stats) ? COARSE_TICK_MS : CLOCK_TICK_MS;
  const age = Math.max(Date.now() - Number(stats.ctimeMs), 0); // a clock that was set back says less than nothing
  if (age > tick) return stats;
  await delay(tick - age + 1);
  return examine();
}

/** Names the state that a file is in. The change time also moves when a program puts the old size and time back. */
export function readToken(stats: BigIntStats): string {
  const state = [stats.ino, stats.size, stats.mtimeNs, stats.ctimeNs].join(' ');
  return createHash('sha256').update(state).digest('base64url').slice(0, 22);
}

/** The token of what is at a path now; null when that is no file. */
export async function currentToken(path: string): Promise<string | null> {
  const stats = await settledStat(() => stat(onDisk(path), { bigint: true })).catch(() => null);
  return stats?.isFile() ? readToken(stats) : null;
}
