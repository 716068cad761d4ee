import {
  applyChanges,
  type Changes,
  composeChanges,
  invertChanges,
  mergeChanges,
  movedOffset,
} from '@vorn/client-core/text/text-changes';

/** Offsets into a text. */
export interface TextSelection {
  start: number;
  end: number;
  /** Which end keys and the mouse move: the start of a backward selection. */
  direction?: 'forward' | 'backward' | 'none';
}

/** The selections before and after an edit. */
export interface EditSelection {
  before: TextSelection;
  after: TextSelection;
}

interface Step {
  /** The changes that undo or redo the step. */
  changes: Changes;
  /** The selection after the step is undone or redone. */
  there: TextSelection | null;
  /** The selection before the step is undone or redone. */
  here: TextSelection | null;
}

const UNDO_DEPTH = 500;
/** Limits the work after others have changed the text. If they did so in thousands of places, old steps are dropped. */
const MOST_FOLLOWED = 50_000;
const UNDO_COALESCE_MS = 500;

/** The undo history of one person. Undoing what they have typed leaves what others have written in between. */
export class UndoHistory {
  /** Each step applies to the text that is left after the next one is undone. */
  private back: Step[] = [];
  private forth: Step[] = [];
  private joinUntil = 0;

  /** Adds an edit. Edits that quickly follow each other are undone together. */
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

  /** Adapts the steps after somebody else has changed the text. What they wrote over can't be undone any more. */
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
export const movedSelection = (changes: Changes, selection: TextSelection): TextSelection => ({
  ...selection,
  start: movedOffset(changes, selection.start),
  end: movedOffset(changes, selection.end),
});

/** Splits deletions around text that others have inserted there: undoing then removes only what is on both sides of it. */
function besideInsertions(changes: Changes, others: Changes): Changes {
  const places = others.flatMap(({ from, to }) => (from === to ? [from] : []));
  return changes.flatMap((splice) => {
    if (splice.text !== '') return [splice];
    const cuts = [splice.from, ...places.filter((place) => place > splice.from && place < splice.to), splice.to];
    return cuts.slice(1).map((to, i) => ({ from: cuts[i] ?? to, to, text: '' }));
  });
}

/** Makes a value at its first use, since most of the texts are never needed. */
function once<Value>(make: () => Value): () => Value {
  let made: { value: Value } | null = null;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

const changesNothing = (changes: Changes, text: string) =>
  changes.every(({ from, to, text: put }) => put.length === to - from && text.startsWith(put, from));
