import { applyChanges, type Changes, composeChanges, invertChanges, mergeChanges, movedOffset } from './changes';

/** Offsets into a text. */
export interface TextSelection {
  start: number;
  end: number;
}

/** Around one edit. */
export interface EditSelection {
  before: TextSelection;
  after: TextSelection;
}

interface Step {
  /** What leads one step back, or forth. */
  changes: Changes;
  /** What was selected there. */
  there: TextSelection | null;
  /** What was selected on this side of it. */
  here: TextSelection | null;
}

const UNDO_DEPTH = 500;
/** Of a text that others have changed in thousands of places, only the latest steps are kept: each takes its time. */
const MOST_FOLLOWED = 50_000;
const UNDO_COALESCE_MS = 500;

/** What one person has typed, kept by its place: what others write in between stays when it is taken back. */
export class UndoHistory {
  /** Each applies to the text that the one behind it leaves. */
  private back: Step[] = [];
  private forth: Step[] = [];
  private joinUntil = 0;

  /** Letters that follow each other quickly are taken back together. */
  record(changes: Changes, text: string, selection: EditSelection | null) {
    this.forth = [];
    const now = Date.now();
    const step: Step = {
      changes: invertChanges(changes, text),
      there: selection?.before ?? null,
      here: selection?.after ?? null,
    };
    const latest = now <= this.joinUntil ? this.back.pop() : undefined;
    this.joinUntil = now + UNDO_COALESCE_MS;
    if (latest) {
      step.changes = composeChanges(step.changes, latest.changes);
      step.there = latest.there;
      if (changesNothing(step.changes, applyChanges(text, changes))) return;
    }
    this.back.push(step);
    if (this.back.length > UNDO_DEPTH) this.back.shift();
  }

  undo = (text: string) => this.step(this.back, this.forth, text);
  redo = (text: string) => this.step(this.forth, this.back, text);

  /** Somebody else has changed the text. What they wrote over can't be taken back any more. */
  follow(outside: Changes, text: string) {
    this.back = followed(this.back, outside, text);
    this.forth = followed(this.forth, outside, text);
  }

  private step(from: Step[], to: Step[], text: string) {
    const step = from.pop();
    if (!step) return null;
    this.joinUntil = 0;
    const { changes, there, here } = step;
    to.push({ changes: invertChanges(changes, text), there: here, here: there });
    return { changes, selection: there };
  }
}

function followed(steps: readonly Step[], outside: Changes, text: string): Step[] {
  const kept: Step[] = [];
  let others = outside;
  let textHere = () => text;
  const most = Math.ceil(MOST_FOLLOWED / Math.max(outside.length, 1));
  for (const step of steps.slice(-most).reverse()) {
    const here = step.here && movedSelection(others, step.here);
    const merged = mergeChanges(others, besideInsertions(step.changes, others), textHere);
    const before = textHere;
    textHere = once(() => applyChanges(before(), step.changes));
    others = merged.winner;
    const there = step.there && movedSelection(others, step.there);
    if (merged.loser.length > 0) kept.push({ changes: merged.loser, there, here });
  }
  return kept.reverse();
}

/** Returns what is selected once others have changed the text. */
export const movedSelection = (changes: Changes, { start, end }: TextSelection): TextSelection => ({
  start: movedOffset(changes, start),
  end: movedOffset(changes, end),
});

/** What others have put into a text that is taken back stays: its letters go on both sides of it. */
function besideInsertions(changes: Changes, others: Changes): Changes {
  const places = others.flatMap(({ from, to }) => (from === to ? [from] : []));
  return changes.flatMap((splice) => {
    if (splice.text !== '') return [splice];
    const cuts = [splice.from, ...places.filter((place) => place > splice.from && place < splice.to), splice.to];
    return cuts.slice(1).map((to, i) => ({ from: cuts[i] ?? to, to, text: '' }));
  });
}

/** Most of the texts are never needed. */
function once<Value>(make: () => Value): () => Value {
  let made: { value: Value } | null = null;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

const changesNothing = (changes: Changes, text: string) =>
  changes.every(({ from, to, text: put }) => put.length === to - from && text.startsWith(put, from));
