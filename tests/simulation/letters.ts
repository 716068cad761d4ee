import type { View } from './view';
import type { OpenWindow } from './window';

interface Sending {
  sender: OpenWindow;
  threadId: string;
  /** The message is to wait until the agent is done. */
  queued: boolean;
}

/** A message that a window was asked to send. */
interface Letter extends Sending {
  number: number;
  /** What the window has said of the message. */
  fate: 'under way' | 'sent' | 'failed';
  /** Somebody removed the message from the queue. */
  isRemoved: boolean;
  /** The messages of the same window and thread that were on their way when this one was written. */
  ahead: readonly Letter[];
}

/**
 * All messages of a run. The text of each has a number, which stays when the text is edited, so that the message is
 * found wherever it is.
 */
export class Letters {
  readonly #all: Letter[] = [];
  /** Threads in which somebody has changed the order of messages on purpose. */
  readonly #rearranged = new Set<string>();

  /** Returns the text of a new message, which begins with this word. */
  write(word: string) {
    return `${word} ${this.#all.length}`;
  }

  /** Records the message that was written last, and what becomes of it. */
  async post(sending: Sending, isSent: Promise<boolean>) {
    const { sender, threadId } = sending;
    const ahead = this.#all.filter(
      (other) => other.fate === 'under way' && other.sender === sender && other.threadId === threadId,
    );
    const letter: Letter = { ...sending, number: this.#all.length, fate: 'under way', isRemoved: false, ahead };
    this.#all.push(letter);
    letter.fate = (await isSent) ? 'sent' : 'failed';
  }

  remove(text: string) {
    const letter = this.#all[numberIn(text)];
    if (letter) letter.isRemoved = true;
  }

  rearrange(threadId: string) {
    this.#rearranged.add(threadId);
  }

  /**
   * Checks that every message is there once, and in its order, unless its window has called it lost or its thread is
   * gone.
   */
  findProblems(inThreads: View['inThreads'], isOpen: (window: OpenWindow) => boolean): string[] {
    const numbers = Object.values(inThreads).flatMap(({ messages, queue }) => [
      ...messages.filter(({ kind }) => kind.type === 'user').map(({ content }) => numberIn(content)),
      ...queue.map(({ text }) => numberIn(text)),
    ]);
    return this.#all.flatMap((letter) => {
      const { number, threadId, fate, isRemoved, sender } = letter;
      const count = numbers.filter((other) => other === number).length;
      const isExpected = fate === 'sent' && !isRemoved && threadId in inThreads;
      if (count > 1) return `message ${number} is there ${count} times`;
      if (count === 1 && fate === 'failed') return `message ${number} was called lost, and is there`;
      if (count === 0 && isExpected) return `message ${number} is lost`;
      if (fate === 'under way' && isOpen(sender)) return `message ${number} is still under way`;
      const missing = letter.ahead.find((earlier) => earlier.fate === 'failed');
      if (missing && fate === 'sent') return `message ${number} has left without message ${missing.number}`;
      const overtaken = this.#before(letter).find(
        (earlier) => numbers.indexOf(earlier.number) > numbers.indexOf(number),
      );
      return overtaken && count === 1 ? `message ${number} has overtaken message ${overtaken.number}` : [];
    });
  }

  /** Returns the messages that must stand before this one. A message that isn't queued may overtake all others. */
  #before({ number, sender, threadId, queued }: Letter) {
    if (!queued || this.#rearranged.has(threadId)) return [];
    return this.#all.filter((other) => other.number < number && other.sender === sender && other.threadId === threadId);
  }
}

const numberIn = (text: string) => Number(/^\w+ (\d+)/.exec(text)?.[1] ?? -1);
