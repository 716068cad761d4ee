/*
 * Checks composing, inverting and merging of changes against plain application, on random texts
 * and splices. Each seed rolls a base, two successive sets of changes and a rival set on the same
 * base, so the seed in a failure message is enough to repeat the case.
 */
import { expect, test } from 'vitest';
import { createDice } from './test-dice';
import { applyChanges, type Changes, composeChanges, invertChanges, mergeChanges } from './text-changes';

type Dice = ReturnType<typeof createDice>;

const rolledText = (roll: Dice, length: number) => Array.from({ length }, () => 'ab\n '[roll(4)]).join('');

function rolledChanges(roll: Dice, text: string): Changes {
  const changes = [];
  // Splices stay in order with at least one untouched letter between them, as the next start is 1
  // to 6 past the last end.
  for (let from = roll(4); from <= text.length; from += 1 + roll(6)) {
    const to = Math.min(from + roll(4), text.length);
    changes.push({ from, to, text: rolledText(roll, roll(3)) });
    from = to;
  }
  return changes;
}

test('changes can be joined, taken back and merged, whatever they are', () => {
  for (let seed = 1; seed <= 5000; seed++) {
    const roll = createDice(seed);
    const base = rolledText(roll, roll(20));
    const first = rolledChanges(roll, base);
    const middle = applyChanges(base, first);
    const second = rolledChanges(roll, middle);
    const end = applyChanges(middle, second);
    expect(applyChanges(base, composeChanges(first, second)), `seed ${seed}`).toBe(end);
    expect(applyChanges(middle, invertChanges(first, base)), `seed ${seed}`).toBe(base);

    const other = rolledChanges(roll, base);
    const merged = mergeChanges(first, other, () => base);
    // Both orders must end in the same text: the loser's changes and then merged.winner, or the
    // winner's and then merged.loser.
    const both = applyChanges(applyChanges(base, other), merged.winner);
    expect(applyChanges(middle, merged.loser), `seed ${seed}`).toBe(both);
  }
});
