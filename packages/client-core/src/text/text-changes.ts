import { copyPiece } from './copy-piece';

/** Puts `text` in place of the letters between two offsets. */
export interface Splice {
  from: number;
  to: number;
  text: string;
}

/** The changes from one text to another, in order and without overlaps. All offsets are in the first text. */
export type Changes = readonly Splice[];

const growthOf = ({ from, to, text }: Splice) => text.length - (to - from);

export function applyChanges(text: string, changes: Changes): string {
  let changed = '';
  let done = 0;
  for (const splice of changes) {
    changed += text.slice(done, splice.from) + splice.text;
    done = splice.to;
  }
  return changed + text.slice(done);
}

/** Returns the new text of a part that contains all the changes. */
export const changedPart = (text: string, from: number, to: number, changes: Changes) =>
  applyChanges(
    text.slice(from, to),
    changes.map((splice) => moved(splice, -from)),
  );

/** Returns the changes that lead back to `text`. */
export function invertChanges(changes: Changes, text: string): Changes {
  let shift = 0;
  return changes.map((splice) => {
    const from = splice.from + shift;
    shift += growthOf(splice);
    return { from, to: from + splice.text.length, text: copyPiece(text, splice.from, splice.to) };
  });
}

/** Joins two successive sets of changes in one. The offsets of `next` are in the text that `changes` result in. */
export function composeChanges(changes: Changes, next: Changes): Changes {
  // From the last one on, since each moves only what follows.
  return next.reduceRight<Changes>(withSplice, changes);
}

function withSplice(changes: Changes, { from, to, text }: Splice): Changes {
  let start = 0;
  let shift = 0;
  for (const splice of changes) {
    if (splice.from + shift + splice.text.length >= from) break;
    shift += growthOf(splice);
    start += 1;
  }
  // Splices that this one touches are merged with it.
  const joined = { from: from - shift, to: 0, text };
  const first = changes[start];
  if (first && first.from + shift < from) {
    joined.from = first.from;
    joined.text = first.text.slice(0, from - first.from - shift) + text;
  }
  let end = start;
  let rest = '';
  for (let splice = changes[end]; splice && splice.from + shift <= to; splice = changes[end]) {
    rest = splice.text.slice(Math.max(to - splice.from - shift, 0));
    shift += growthOf(splice);
    end += 1;
  }
  joined.text += rest;
  joined.to = rest === '' ? to - shift : (changes[end - 1]?.to ?? 0);
  const isEmpty = joined.from === joined.to && joined.text === '';
  return [...changes.slice(0, start), ...(isEmpty ? [] : [joined]), ...changes.slice(end)];
}

/** Converts an offset in the text before the changes to one in the text after them. */
export function movedOffset(changes: Changes, offset: number): number {
  let shift = 0;
  for (const splice of changes) {
    if (splice.from > offset) break;
    if (splice.to > offset) return splice.from + shift + Math.min(offset - splice.from, splice.text.length);
    // Text that is inserted right at a cursor goes behind it. Whole lines go in front, above the cursor's own line.
    const isBehind = splice.from === offset && !splice.text.endsWith('\n');
    if (!isBehind) shift += growthOf(splice);
  }
  return offset + shift;
}

interface Merged {
  /** The winner's changes, to be applied after the loser's. */
  winner: Changes;
  /** The loser's changes, to be applied after the winner's. */
  loser: Changes;
  /** Whether some of the loser's changes were dropped. */
  isConflicted: boolean;
}

/**
 * Merges the changes that two writers have made to the same text. Where both have changed the same letters, the
 * winner's changes stay. `base` returns that text, and is called only in this case.
 */
export function mergeChanges(winner: Changes, loser: Changes, base: () => string): Merged {
  const merged = { winner: [] as Splice[], loser: [] as Splice[], isConflicted: false };
  const shift = { winner: 0, loser: 0 };
  let w = 0;
  let l = 0;
  while (true) {
    const won = winner[w];
    const lost = loser[l];
    if (won && lost && doMeet(won, lost)) {
      const from = Math.min(won.from, lost.from);
      let to = Math.max(won.to, lost.to);
      const takeWhileWithin = (changes: Changes, start: number) => {
        let end = start + 1;
        for (let next = changes[end]; next && next.from < to; next = changes[end]) {
          to = Math.max(to, next.to);
          end += 1;
        }
        return end;
      };
      let [endWon, endLost] = [w, l];
      for (let reached = -1; reached < to; ) {
        reached = to;
        endWon = takeWhileWithin(winner, w);
        endLost = takeWhileWithin(loser, l);
      }
      const wonText = changedPart(base(), from, to, winner.slice(w, endWon));
      const lostText = changedPart(base(), from, to, loser.slice(l, endLost));
      if (wonText !== lostText) {
        const start = from + shift.loser;
        merged.winner.push({ from: start, to: start + lostText.length, text: wonText });
        merged.isConflicted = true;
      }
      shift.winner += wonText.length - (to - from);
      shift.loser += lostText.length - (to - from);
      w = endWon;
      l = endLost;
    } else if (won && (!lost || isFirst(won, lost))) {
      merged.winner.push(moved(won, shift.loser));
      shift.winner += growthOf(won);
      w += 1;
    } else if (lost) {
      merged.loser.push(moved(lost, shift.winner));
      shift.loser += growthOf(lost);
      l += 1;
    } else {
      return merged;
    }
  }
}

const moved = ({ from, to, text }: Splice, by: number): Splice => ({ from: from + by, to: to + by, text });

/** Whether both change the same letters, or both insert the same text at the same place. */
function doMeet(a: Splice, b: Splice): boolean {
  const isSame = a.from === b.from && a.to === b.to && a.text === b.text;
  return isSame || (a.from < b.to && b.from < a.to);
}

/** Whether the winner's splice comes first. Two insertions at one place are both kept, and don't split whole lines. */
function isFirst(won: Splice, lost: Splice): boolean {
  if (won.from !== lost.from) return won.from < lost.from;
  if (won.to !== lost.to) return won.to < lost.to;
  if (lost.text.startsWith('\n')) return true;
  return !won.text.startsWith('\n') && won.text.endsWith('\n') && !lost.text.endsWith('\n');
}
