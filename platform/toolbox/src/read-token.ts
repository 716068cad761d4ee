import { createHash } from 'node:crypto';
import type { BigIntStats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';
import { onDisk } from './paths';

/** A little longer than the resolution of file times. Two changes within it can have the same time. */
const CLOCK_TICK_MS = 20;
const COARSE_TICK_MS = 2000;
const SECOND_NS = 1_000_000_000n;

/** Whether a disk stores the time of changes only in full seconds. */
export function hasCoarseClock(stats: BigIntStats): boolean {
  return stats.ctimeNs % SECOND_NS === 0n;
}

/** Examines a file. If it has just been changed, waits until any further change would get another time. */
export async function settledStat(examine: () => Promise<BigIntStats>): Promise<BigIntStats> {
  const stats = await examine();
  const tick = hasCoarseClock(stats) ? COARSE_TICK_MS : CLOCK_TICK_MS;
  const age = Math.max(Date.now() - Number(stats.ctimeMs), 0); // negative if the clock was set back
  if (age > tick) return stats;
  await delay(tick - age + 1);
  return examine();
}

/**
 * Returns a token for the state of a file. It includes the change time, which differs even if a program restores the
 * size and the modification time.
 */
export function readToken(stats: BigIntStats): string {
  const state = [stats.ino, stats.size, stats.mtimeNs, stats.ctimeNs].join(' ');
  return createHash('sha256').update(state).digest('base64url').slice(0, 22);
}

/** Returns the token of the file at a path; null if there is no file. */
export async function currentToken(path: string): Promise<string | null> {
  const stats = await settledStat(() => stat(onDisk(path), { bigint: true })).catch(() => null);
  return stats?.isFile() ? readToken(stats) : null;
}
