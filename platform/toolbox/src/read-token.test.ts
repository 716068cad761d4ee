import type { BigIntStats } from 'node:fs';
import { expect, test } from 'vitest';
import { readToken, settledStat } from './read-token';

test('tells two changes apart that the clock of the file system cannot', async () => {
  let changedAt = 0;
  const change = () => {
    changedAt = Math.floor(Date.now() / 10) * 10;
  };
  const examine = async () => {
    const time = BigInt(changedAt) * 1_000_000n;
    return { ino: 1n, size: 1n, ctimeMs: BigInt(changedAt), ctimeNs: time, mtimeNs: time } as BigIntStats;
  };
  for (let round = 0; round < 5; round++) {
    change();
    const before = readToken(await settledStat(examine));
    change();
    expect(readToken(await settledStat(examine))).not.toBe(before);
  }
});
