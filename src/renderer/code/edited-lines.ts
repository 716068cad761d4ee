import { commonHead, commonTail } from '../store/files/editing/diff-texts';
import { highlight, newHighlightId, onColors } from './highlighter';
import { type CodeLines, type CodeToken, type ColoredLines, changedLines } from './highlighting';

/** Stays the same object until the line changes. */
export interface EditedLine {
  /** Stays the line's own while its letters change. */
  id: number;
  text: string;
  /** Together they are the text. */
  tokens: readonly CodeToken[];
  /** About as many letters wide as the line is. */
  columns: number;
}

interface Edit {
  from: number;
  removed: number;
  added: number;
}

/** More are only there when no colours arrive, as for a file without a grammar. */
const MOST_EDITS = 1000;

/** In letters. */
const TAB_SIZE = 4;

let lastId = 0;

/**
 * The lines of a text that is being edited, in colours that arrive later. Until then, what is typed has those of the
 * letters before it, and all else keeps its own.
 */
export class EditedLines {
  private text = '';
  private lines: readonly EditedLine[] = [{ id: ++lastId, text: '', tokens: [], columns: 0 }];
  private version = 0;
  /** The last ones, of which each made a version. */
  private edits: Edit[] = [];
  private frame: number | undefined;
  private readonly listeners = new Set<() => void>();
  private readonly highlightId = newHighlightId();
  private stopColors: (() => void) | undefined;

  /** The name's ending chooses the grammar. Without a name all stays plain. */
  constructor(private readonly filename: string | null) {}

  /** Colours are looked for while somebody listens. Returns what ends it. */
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
    this.text = text;
    const before = this.lines.map((line) => line.text);
    const { from, removed, added } = changedLines(before, text.split('\n'));
    const replaced = this.lines.slice(from, from + removed);
    const tokens = carryColors(
      replaced.map((line) => line.tokens),
      added.join('\n'),
    );
    const changed = added.map((text, index) => ({
      id: replaced[index]?.id ?? ++lastId,
      text,
      tokens: tokens[index] ?? [],
      columns: columnsOf(text),
    }));
    this.lines = [...this.lines.slice(0, from), ...changed, ...this.lines.slice(from + removed)];
    this.version += 1;
    this.edits = [...this.edits, { from, removed, added: added.length }].slice(-MOST_EDITS);
    if (this.listeners.size > 0) this.requestColors();
    this.notify();
  }

  private requestColors() {
    const { highlightId: id, filename, text, version } = this;
    if (filename !== null) highlight({ id, filename, text, version });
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

/** Where a line is after an edit. A line that was changed is nowhere: its colours are on their way. */
function placeAfter(line: number, { from, removed, added }: Edit): number {
  if (line < from) return line;
  return line < from + removed ? Number.NaN : line + added - removed;
}

const isSame = (a: readonly CodeToken[], b: readonly CodeToken[]) =>
  a.length === b.length && a.every(({ text, color }, index) => text === b[index]?.text && color === b[index]?.color);

/** Gives a text that takes the place of some lines the colours of the letters that it shares with them. */
function carryColors(before: CodeLines, after: string): CodeLines {
  const old = before.flatMap((line, index) => (index > 0 ? [{ text: '\n' }, ...line] : line));
  const oldText = old.map(({ text }) => text).join('');
  const head = commonHead(oldText, after);
  const tail = commonTail(oldText, after, head);
  const start = cut(old, 0, head);
  const typed = after.slice(head, after.length - tail);
  const color = typed.includes('\n') ? undefined : start.at(-1)?.color;
  const lines: CodeToken[][] = [[]];
  for (const token of [...start, { text: typed, color }, ...cut(old, oldText.length - tail, oldText.length)]) {
    for (const [index, text] of token.text.split('\n').entries()) {
      if (index > 0) lines.push([]);
      const line = lines.at(-1) ?? [];
      const last = line.at(-1);
      if (last && last.color === token.color) last.text += text;
      else if (text) line.push({ text, color: token.color });
    }
  }
  return lines;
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

function columnsOf(line: string): number {
  let columns = 0;
  for (let index = 0; index < line.length; index++) {
    const code = line.charCodeAt(index);
    if (code === 9) columns += TAB_SIZE - (columns % TAB_SIZE);
    else columns += code < 0x1100 || isHalf(code) ? 1 : 2;
  }
  return columns;
}

/** Of a character that takes two code units. */
const isHalf = (code: number) => code >= 0xd800 && code <= 0xdfff;
