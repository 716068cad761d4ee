/** What became of a word, from the keys to the gateway. */
interface Word {
  /** What it was written into. */
  kind: string;
  /** The tab in view at that moment. */
  tab: string;
  story: string[];
}

/** The words' stories end here, since long texts carry many words with each save. */
const LONGEST_STORY = 20;

/** Returns the words in a text, in order. One that runs together with its neighbour is none. */
export const wordsIn = (text: string): string[] => text.match(/\b(ada|bea|cem)\d+\b/g) ?? [];

export const writerOf = (word: string) => word.slice(0, 3);
export const numberOf = (word: string) => Number(word.slice(3));

/** All words that people have written. Each is written once, and tells by whom, and after which others. */
export class Words {
  readonly #words = new Map<string, Word>();
  readonly #start = Date.now();
  #last = 0;

  get all(): string[] {
    return [...this.#words.keys()];
  }

  add(writer: string, kind: string): string {
    const word = `${writer}${++this.#last}`;
    this.#words.set(word, { kind, tab: '', story: [] });
    return word;
  }

  stands(word: string, tab: string, before: string) {
    Object.assign(this.#words.get(word) ?? {}, { tab });
    this.note(word, `written at "${tab}", behind "${before.slice(-60)}"`);
  }

  /** Takes back a word that never stood in a field. */
  drop(word: string) {
    this.#words.delete(word);
  }

  kindOf(word: string): string {
    return this.#words.get(word)?.kind ?? 'nothing';
  }

  /** Returns whether the word is of a message that was written in this thread. */
  isMessageIn(thread: string, word: string): boolean {
    const { kind, tab } = this.#words.get(word) ?? {};
    return kind === 'message' && tab === thread;
  }

  note(word: string, event: string) {
    const story = this.#words.get(word)?.story;
    if (story && story.length < LONGEST_STORY) {
      story.push(`${((Date.now() - this.#start) / 1000).toFixed(1).padStart(10)}  ${event}`);
    }
  }

  storyOf(word: string): string {
    return [`${word} (${this.kindOf(word)})`, ...(this.#words.get(word)?.story ?? [])].join('\n');
  }
}
