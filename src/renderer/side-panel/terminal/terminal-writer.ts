import type { Terminal } from '@xterm/xterm';

/** The terminal takes in a part at once, and then looks whether its time is up. */
const PART_CHARS = 32_768;
const RESET = '\u001bc';

/**
 * Writes any amount of text without holding the window up: the terminal alone would take in a long one at once, and
 * refuse what is too much.
 */
export class TerminalWriter {
  private waiting: string[] = [];
  /** Where the next part begins: in which of the texts, and at which character of it. */
  private next = { text: 0, character: 0 };
  private isWriting = false;

  constructor(private readonly terminal: Pick<Terminal, 'write'>) {}

  write(text: string) {
    this.waiting.push(text);
    if (!this.isWriting) this.writePart();
  }

  /** Empties the terminal for what is written from now on. */
  clear() {
    this.waiting = [];
    this.next = { text: 0, character: 0 };
    this.write(RESET);
  }

  private readonly writePart = () => {
    const { text, character } = this.next;
    const all = this.waiting[text];
    this.isWriting = all !== undefined;
    if (all === undefined) {
      this.waiting = [];
      this.next = { text: 0, character: 0 };
      return;
    }
    const end = character + PART_CHARS;
    this.next = end < all.length ? { text, character: end } : { text: text + 1, character: 0 };
    this.terminal.write(all.slice(character, end), this.writePart);
  };
}
