import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { copyPiece } from '@vorn/client-core/text/copy-piece';
import { type Difference, listDifferences } from '@vorn/client-core/text/list-differences';
import { columnsOf } from './columns';
import { highlight, isHighlighted, newHighlightId, onColors } from './highlighter';
import type { CodeLines, CodeToken, ColoredLines, LineEdit } from './highlighting';

/** Stays the same object until the line changes. */
export interface EditedLine {
  /** Stays the same while the line's text changes. */
  id: number;
  text: string;
  /** Joined, they are the text. */
  tokens: readonly CodeToken[];
  /** The width of the line; a letter takes one column. */
  columns: number;
}

/** An edit that counts its new lines. Their text would fill the memory. */
interface Move extends Omit<LineEdit, 'added'> {
  added: number;
}

/** Limits the edits that wait for colours. They pile up when none arrive, as for a file without a grammar. */
const MOST_EDITS = 1000;

let lastId = 0;

/**
 * The lines of a text that is being edited, in colours that arrive later. Until then, new letters have the colour of
 * those before them, and all others keep theirs.
 */
export class EditedLines {
  private text = '';
  private lines: readonly EditedLine[] = [{ id: ++lastId, text: '', tokens: [], columns: 0 }];
  private version = 0;
  /** The latest edits. Each of them began a new version. */
  private edits: Move[] = [];
  private frame: number | undefined;
  private readonly listeners = new Set<() => void>();
  private readonly highlightId = newHighlightId();
  private stopColors: (() => void) | undefined;

  /** The name's ending chooses the grammar. Without a name all stays plain. */
  constructor(private readonly filename: string | null) {}

  /** Highlights the text while it has a listener. Returns a function that removes the listener. */
  subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    if (this.listeners.size === 1) {
      this.stopColors = onColors(this.highlightId, (colored) => 'version' in colored && this.color(colored));
      this.requestColors();
    }
    return () => {
      this.listeners.delete(listener);
      if (this.listeners.size > 0) return;
      this.stopColors?.();
      if (this.frame !== undefined) cancelAnimationFrame(this.frame);
      this.frame = undefined;
      if (this.filename !== null) highlight({ id: this.highlightId, filename: this.filename, text: null });
    };
  };

  getText = (): string => this.text;
  getSnapshot = (): readonly EditedLine[] => this.lines;

  setText(text: string) {
    if (text === this.text) return;
    const edit = editBetween(this.lines, this.text, text);
    const { from, removed, added } = edit;
    const lines = changedLines(this.lines.slice(from, from + removed), added);
    this.text = text;
    this.lines = [...this.lines.slice(0, from), ...lines, ...this.lines.slice(from + removed)];
    this.version += 1;
    this.edits = [...this.edits, { from, removed, added: added.length }].slice(-MOST_EDITS);
    if (this.listeners.size > 0) this.requestColors(edit);
    this.notify();
  }

  private requestColors(latest?: LineEdit) {
    const { highlightId: id, filename, version, lines } = this;
    if (filename === null) return;
    const all = { from: 0, removed: 0, added: lines.map((line) => line.text) };
    highlight({ id, filename, version, edit: latest && isHighlighted(id) ? latest : all });
  }

  private color({ version, from, lines: colors }: ColoredLines) {
    const age = this.version - version;
    if (age > this.edits.length) return;
    this.edits = this.edits.slice(this.edits.length - age);
    const changed = colors.flatMap((tokens, index) => {
      const place = this.edits.reduce(placeAfter, from + index);
      const line = this.lines[place];
      return line && !isSame(line.tokens, tokens) ? { place, line: { ...line, tokens } } : [];
    });
    if (changed.length === 0) return;
    const lines = [...this.lines];
    for (const { place, line } of changed) lines[place] = line;
    this.lines = lines;
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      this.notify();
    });
  }

  private notify() {
    for (const listener of [...this.listeners]) listener();
  }
}

/** Returns the lines that take the place of others. Those that stay as they were stay the same objects. */
function changedLines(replaced: readonly EditedLine[], added: readonly string[]): EditedLine[] {
  const before = replaced.map((line) => line.text);
  if (before.join('') === '') return rewritten(replaced, added); // as when a long text opens
  const pieces: (readonly EditedLine[])[] = [];
  let done = 0;
  for (const { from, to, otherFrom, otherTo } of differencesInPlace(before, added) ?? listDifferences(before, added)) {
    pieces.push(replaced.slice(done, from), rewritten(replaced.slice(from, to), added.slice(otherFrom, otherTo)));
    done = to;
  }
  return [...pieces, replaced.slice(done)].flat();
}

/** Compares lines in the same places, which is far quicker. Null if most of them aren't where they were. */
function differencesInPlace(before: readonly string[], after: readonly string[]): Difference[] | null {
  if (before.length !== after.length) return null;
  const found = before.flatMap((line, from) =>
    line === after[from] ? [] : [{ from, to: from + 1, otherFrom: from, otherTo: from + 1 }],
  );
  return found.length < before.length / 2 ? found : null;
}

/** Where there are as many lines as before, each follows from the one in its place. */
function rewritten(replaced: readonly EditedLine[], texts: readonly string[]): EditedLine[] {
  if (replaced.length === texts.length)
    return texts.map((text, index) => {
      const line = replaced[index] as EditedLine;
      return { id: line.id, text, tokens: carryInLine(line, text), columns: columnsOf(text) };
    });
  const tokens = carryColors(
    replaced.map((line) => line.tokens),
    texts,
  );
  return texts.map((text, index) => ({
    id: replaced[index]?.id ?? ++lastId,
    text,
    tokens: tokens[index] ?? [],
    columns: columnsOf(text),
  }));
}

/** Returns the lines that differ. Only these are cut out of the new text: copying it all for each letter is slow. */
function editBetween(lines: readonly EditedLine[], before: string, after: string): LineEdit {
  const head = commonHead(before, after);
  const tail = commonTail(before, after, head);
  let from = 0;
  let top = 0;
  for (let line = lines[from]; line && top + line.text.length < head; line = lines[++from]) top += line.text.length + 1;
  let end = from;
  let bottom = top - 1;
  for (let line = lines[end]; line && bottom < before.length - tail; line = lines[++end])
    bottom += line.text.length + 1;
  const added = copyPiece(after, top, after.length - (before.length - bottom)).split('\n');
  // The last line may only have moved. It then stays the same object.
  if (added.at(-1) === lines[end - 1]?.text) {
    added.pop();
    end -= 1;
  }
  return { from, removed: end - from, added };
}

/** Returns where a line is after an edit, or NaN if the edit changed it: its new colours are still to come. */
function placeAfter(line: number, { from, removed, added }: Move): number {
  if (line < from) return line;
  return line < from + removed ? Number.NaN : line + added - removed;
}

const isSame = (a: readonly CodeToken[], b: readonly CodeToken[]) =>
  a.length === b.length && a.every(({ text, color }, index) => text === b[index]?.text && color === b[index]?.color);

/** Does what `carryColors` does for a single line. Others may change thousands at once, so this is several times faster. */
function carryInLine({ text: before, tokens }: EditedLine, after: string): CodeToken[] {
  const head = commonHead(before, after);
  const tailStart = after.length - commonTail(before, after, head);
  const colored: CodeToken[] = [];
  let [end, done] = [0, 0];
  const takeTo = (place: number, color?: string) => {
    if (place > done) colored.push({ text: after.slice(done, place), color });
    done = Math.max(done, place);
  };
  if (head === 0 && tokens[0]?.color !== undefined) takeTo(tailStart);
  for (const { text, color } of tokens) {
    end += text.length;
    takeTo(end < head ? end : Math.max(end + after.length - before.length, tailStart), color);
  }
  takeTo(after.length);
  return colored;
}

/** Gives a text that takes the place of some lines the colours of the letters that it shares with them. */
function carryColors(before: CodeLines, lines: readonly string[]): CodeLines {
  if (before.every((line) => line.length === 0)) return lines.map((text) => (text ? [{ text }] : []));
  const after = lines.join('\n');
  const old = before.flatMap((line, index) => (index > 0 ? [{ text: '\n' }, ...line] : line));
  const oldText = old.map(({ text }) => text).join('');
  const head = commonHead(oldText, after);
  const tail = commonTail(oldText, after, head);
  const start = cut(old, 0, head);
  const typed = after.slice(head, after.length - tail);
  const color = typed.includes('\n') ? undefined : start.at(-1)?.color;
  const colored: CodeToken[][] = [[]];
  for (const token of [...start, { text: typed, color }, ...cut(old, oldText.length - tail, oldText.length)]) {
    for (const [index, text] of token.text.split('\n').entries()) {
      if (index > 0) colored.push([]);
      const line = colored.at(-1) ?? [];
      const last = line.at(-1);
      if (last && last.color === token.color) last.text += text;
      else if (text) line.push({ text, color: token.color });
    }
  }
  return colored;
}

/** The part of a text between two places. */
function cut(tokens: readonly CodeToken[], from: number, to: number): CodeToken[] {
  let start = 0;
  return tokens.flatMap(({ text, color }) => {
    const part = text.slice(Math.max(from - start, 0), Math.max(to - start, 0));
    start += text.length;
    return part ? { text: part, color } : [];
  });
}
