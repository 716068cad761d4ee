import type { View } from './view';
import type { OpenWindow } from './window';

interface Sending {
  sender: OpenWindow;
  threadId: string;
  /** It is to wait until the agent is done. */
  queued: boolean;
}

/** A message that a window was to send. */
interface Letter extends Sending {
  number: number;
  /** What the window has said of it; "unsure" when it could not ask the gateway whether a lost request had arrived. */
  fate: 'under way' | 'sent' | 'failed' | 'unsure';
  /** Somebody wanted it out of the queue. */
  isRemoved: boolean;
  /** Later messages have waited for its answer in vain, and may have overtaken it. */
  isLate: boolean;
}

/** So long does a message wait for the answer to the one before it. */
const PATIENCE_MS = 10_000;

/** All messages of a run. The text of each has a number, which it keeps when it is edited: so it is found wherever it is. */
export class Letters {
  readonly #all: Letter[] = [];
  /** Threads in which somebody has changed the order on purpose. */
  readonly #rearranged = new Set<string>();

  constructor(private readonly now: () => number) {}

  /** The text of a new message, which begins with the word. */
  write(word: string) {
    return `${word} ${this.#all.length}`;
  }

  /** Follows the message that was written last. */
  async post(sending: Sending, isSent: Promise<boolean>) {
    const letter: Letter = {
      ...sending,
      number: this.#all.length,
      fate: 'under way',
      isRemoved: false,
      isLate: false,
    };
    this.#all.push(letter);
    const start = this.now();
    letter.fate = (await isSent) ? 'sent' : sending.sender.isUnsure() ? 'unsure' : 'failed';
    letter.isLate = this.now() - start > PATIENCE_MS;
  }

  remove(text: string) {
    const letter = this.#all[numberIn(text)];
    if (letter) letter.isRemoved = true;
  }

  rearrange(threadId: string) {
    this.#rearranged.add(threadId);
  }

  /** Every message is there once, unless its window has called it lost or its thread is gone, and in its order. */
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
      const overtaken = this.#before(letter).find(
        (earlier) => numbers.indexOf(earlier.number) > numbers.indexOf(number),
      );
      return overtaken && count === 1 ? `message ${number} has overtaken message ${overtaken.number}` : [];
    });
  }

  /** The letters that must stand before this one. Only a message that is to wait passes none of those before it. */
  #before({ number, sender, threadId, queued }: Letter) {
    if (!queued || this.#rearranged.has(threadId)) return [];
    return this.#all.filter(
      (other) => other.number < number && other.sender === sender && other.threadId === threadId && !other.isLate,
    );
  }
}

const numberIn = (text: string) => Number(/^\w+ (\d+)/.exec(text)?.[1] ?? -1);
