import type { Terminal } from '@xterm/xterm';

/** The terminal takes in a part at once, and then looks whether its time is up. */
const PART_CHARS = 16_384;
/** So much may wait before it is looked through for what nobody will see. */
const MUCH_CHARS = 400_000;

const LINE_FEED = 10;
const ESC = '\u001b';
const CLEAR = `${ESC}c`;
const PLAIN = `${ESC}[m`;
const startColor = new RegExp(`^${ESC}\\[[\\d;:]*m`);
/** Any sequence but colours, links and what stays within the line. The last one may be torn. */
const leavesLine = new RegExp(`${ESC}(?!\\[[\\d;:]*([mCDGK]|$)|[\\]\\\\]|$)`);

type OwnTerminal = Pick<Terminal, 'write' | 'scrollLines' | 'rows' | 'buffer' | 'options'>;

/**
 * Writes any amount of text without holding the window up: the terminal alone would take in a long one at once, and
 * refuse what is too much.
 */
export class TerminalWriter {
  private waiting: string[] = [];
  /** Where the next part begins: in which of the texts, and at which character of it. */
  private next = { text: 0, character: 0 };
  private isWriting = false;
  /** Characters that came since the last look through them. */
  private unseen = 0;
  /** How far up its reader was in a terminal that is written anew. */
  private linesUp = 0;

  constructor(private readonly terminal: OwnTerminal) {}

  write(text: string) {
    this.waiting.push(text);
    this.unseen += text.length;
    if (this.unseen > MUCH_CHARS) this.skipUnseen();
    if (!this.isWriting) this.writePart();
  }

  /** Empties the terminal. Who was reading further up is there again after what is written at once. */
  clear() {
    const { baseY, viewportY } = this.terminal.buffer.active;
    this.linesUp ||= baseY - viewportY;
    this.forget();
    this.write(CLEAR);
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
    this.terminal.write(all.slice(character, end), this.writePart);
  };

  private forget() {
    this.waiting = [];
    this.next = { text: 0, character: 0 };
    this.unseen = 0;
  }

  /** Leaves out what would scroll out of the terminal's reach at once. */
  private skipUnseen() {
    const all = this.waiting.slice(this.next.text).join('').slice(this.next.character);
    const end = endOfOutput(all, this.terminal.rows + Number(this.terminal.options.scrollback));
    this.forget();
    this.waiting = [end];
    if (end === all) this.unseen = Number.NEGATIVE_INFINITY; // not again before all is written
  }
}

/** The last lines, in the colours that they have within the whole; or the whole, where lines are written over others. */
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
