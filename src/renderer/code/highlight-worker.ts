import type { GrammarState } from 'shiki/types';
import { EditedSections } from './edited-sections';
import { type ColoredSection, type HighlightAnswer, type HighlightRequest, sectionsOf } from './highlighting';
import { isSameState, loadTokenizer, type Tokenize } from './tokenizer';

interface Text {
  filename: string;
  sections: GrowingSections | EditedSections<GrammarState>;
  isRunning: boolean;
}

const texts = new Map<number, Text>();

addEventListener('message', ({ data: { id, filename, text: current, version } }: MessageEvent<HighlightRequest>) => {
  if (current === null) return void texts.delete(id);
  const text = texts.get(id) ?? {
    filename,
    sections: version === undefined ? new GrowingSections() : new EditedSections(isSameState),
    isRunning: false,
  };
  text.sections.setText(current, version);
  texts.set(id, text);
  if (!text.isRunning) void run(id, text);
});

/** Highlights section after section until all match the text, which may change meanwhile. */
async function run(id: number, text: Text) {
  text.isRunning = true;
  try {
    const tokenize = await loadTokenizer(text.filename);
    while (tokenize && texts.get(id) === text) {
      const colored = text.sections.highlightNext(tokenize);
      if (!colored) break;
      answer({ id, ...colored });
      await new Promise((resolve) => setTimeout(resolve)); // lets messages in
    }
  } catch (error) {
    answer({ id, error });
  }
  text.isRunning = false;
}

/** A text whose sections are counted from its top. */
class GrowingSections {
  private text = '';
  /** Those highlighted so far, each with the grammar's state at its end, from which the next one continues. */
  private done: { text: string; end: GrammarState | undefined }[] = [];

  setText(text: string) {
    this.text = text;
  }

  highlightNext(tokenize: Tokenize): ColoredSection | null {
    const sections = sectionsOf(this.text);
    const index = sections.findIndex((section, index) => section !== this.done[index]?.text);
    const text = sections[index];
    if (text === undefined) return null;
    const { lines, end } = tokenize(text, this.done[index - 1]?.end);
    this.done.splice(index, this.done.length, { text, end });
    return { section: index, lines };
  }
}

const answer = (message: HighlightAnswer) => postMessage(message);
