import type { Terminal } from '@xterm/xterm';
import { quickToDraw } from '../../components/ui/quick-text';

/** How much is handed over at once. */
const PART_CHARS = 16_384;
/**
 * Matches what is written without a look at the clock: some commands, such as line breaks and sequences, and the text
 * before them. A single command can take a millisecond.
 */
const STEP_RE = /(?:\P{Cc}*\p{Cc}){1,20}|\P{Cc}+/gu;
/** When more than this has come, the waiting text is searched for lines that nobody will see. */
const MUCH_CHARS = 400_000;

const LINE_FEED = 10;
const ESC = '\u001b';
const CLEAR = `${ESC}c`;
const PLAIN = `${ESC}[m`;
const startColor = new RegExp(`^${ESC}\\[[\\d;:]*m`);
/**
 * Matches any escape sequence except colours, links, and those that stay within the line. The last sequence may be
 * incomplete.
 */
const leavesLine = new RegExp(`${ESC}(?!\\[[\\d;:]*([mCDGK]|$)|[\\]\\\\]|$)`);

type OwnTerminal = Pick<Terminal, 'write' | 'scrollLines' | 'rows' | 'buffer' | 'options'>;

/**
 * Writes any amount of text without freezing the window. By itself, the terminal would take in a long text at once, and
 * refuse one that is too long.
 */
export class TerminalWriter {
  private waiting: string[] = [];
  /** Where the next part begins: the index of the waiting text, and of the character in it. */
  private next = { text: 0, character: 0 };
  private isWriting = false;
  /** How many characters have come since the waiting text was last searched. */
  private unseen = 0;
  /** How many lines the user had scrolled up when the terminal was cleared. */
  private linesUp = 0;

  /** The end of what was written, which may still get accents. */
  private end = '';

  constructor(private readonly terminal: OwnTerminal) {}

  write(output: string) {
    const cleared = output.lastIndexOf(CLEAR);
    if (cleared >= 0) this.forget(); // nobody will see what came before
    const text = output.slice(Math.max(0, cleared));
    this.waiting.push(text);
    this.unseen += text.length;
    if (this.unseen > MUCH_CHARS) this.skipUnseen();
    if (!this.isWriting) this.writePart();
  }

  /** Empties the terminal. A user who had scrolled up is back at that place once the next text is written. */
  clear() {
    const { baseY, viewportY } = this.terminal.buffer.active;
    this.linesUp ||= baseY - viewportY;
    this.write(CLEAR);
  }

  /** Returns the part of a text that stays in the terminal's reach. */
  endOf(text: string): string {
    return endOfOutput(text, this.terminal.rows + Number(this.terminal.options.scrollback));
  }

  private readonly writePart = () => {
    const { text, character } = this.next;
    const all = this.waiting[text];
    this.isWriting = all !== undefined;
    if (all === undefined) {
      this.forget();
      if (this.linesUp > 0) this.terminal.scrollLines(-this.linesUp);
      this.linesUp = 0;
      return;
    }
    const end = character + PART_CHARS;
    this.next = end < all.length ? { text, character: end } : { text: text + 1, character: 0 };
    const readable = quickToDraw(this.end + all.slice(character, end)).slice(this.end.length);
    this.end = (this.end + readable).slice(-12);
    for (const [step] of readable.matchAll(STEP_RE)) this.terminal.write(step);
    this.terminal.write('', this.writePart);
  };

  private forget() {
    this.waiting = [];
    this.next = { text: 0, character: 0 };
    this.unseen = 0;
  }

  /** Drops waiting lines that would scroll out of the terminal's reach at once. */
  private skipUnseen() {
    const all = this.waiting.slice(this.next.text).join('').slice(this.next.character);
    const end = this.endOf(all);
    this.forget();
    this.waiting = [end];
    if (end === all) this.unseen = Number.NEGATIVE_INFINITY; // not again before all is written
  }
}

/** Returns the last lines of a text, in their colours. Returns the whole text if lines are written over others. */
export function endOfOutput(text: string, lines: number): string {
  let start = text.length;
  for (let more = lines; start > 0; start--) {
    if (text.charCodeAt(start - 1) === LINE_FEED && more-- === 0) break;
  }
  const end = text.slice(start);
  if (start === 0 || leavesLine.test(end)) return text;
  const lastSequence = text.lastIndexOf(ESC, start - 1);
  if (lastSequence < 0) return end;
  const [color = ''] = startColor.exec(text.slice(lastSequence, start)) ?? [];
  return PLAIN + color + end;
}
