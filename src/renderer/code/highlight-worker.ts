import type { GrammarState } from 'shiki/types';
import { EditedSections } from './edited-sections';
import { AFRESH, type ColoredSection, type HighlightAnswer, type HighlightRequest, sectionsOf } from './highlighting';
import { isSameState, loadTokenizer, type Tokenize } from './tokenizer';

interface Text {
  filename: string;
  sections: GrowingSections | EditedSections<GrammarState>;
  isRunning: boolean;
}

const texts = new Map<number, Text>();

addEventListener('message', ({ data }: MessageEvent<HighlightRequest>) => {
  const { id, filename } = data;
  const sections = take(data);
  if (!sections) return void texts.delete(id);
  const text = texts.get(id) ?? { filename, sections, isRunning: false };
  texts.set(id, text);
  if (!text.isRunning) void run(id, text);
});

/** Returns the sections of the changed text; null when no view shows it any more. */
function take(request: HighlightRequest): Text['sections'] | null {
  const known = texts.get(request.id)?.sections;
  if ('edit' in request) {
    const sections = known instanceof EditedSections ? known : new EditedSections<GrammarState>(isSameState);
    sections.edit(request.edit, request.version);
    return sections;
  }
  if (request.text === null) return null;
  const sections = known instanceof GrowingSections ? known : new GrowingSections();
  sections.setText(request.text);
  return sections;
}

/** Highlights section after section until all match the text, which may change meanwhile. */
async function run(id: number, text: Text) {
  text.isRunning = true;
  try {
    const tokenize = await loadTokenizer(text.filename);
    while (tokenize && texts.get(id) === text) {
      const colored = text.sections.highlightNext(tokenize);
      if (!colored) break;
      answer({ id, ...colored });
      await new Promise((resolve) => setTimeout(resolve)); // lets new requests in
    }
  } catch (error) {
    answer({ id, error });
  }
  text.isRunning = false;
}

/** A text that is sent as a whole after each change. All from the first changed section on is highlighted again. */
class GrowingSections {
  private text = '';
  /** The sections highlighted so far, each with the grammar's state at its end, from which the next one continues. */
  private done: { text: string; end: GrammarState | undefined }[] = [];

  setText(text: string) {
    this.text = text;
  }

  highlightNext(tokenize: Tokenize): ColoredSection | null {
    const sections = sectionsOf(this.text);
    const index = sections.findIndex((section, index) => section !== this.done[index]?.text);
    const text = sections[index];
    if (text === undefined) return null;
    const before = this.done[index - 1];
    const { lines, end } = tokenize(text, before?.text.endsWith(AFRESH) ? undefined : before?.end);
    this.done.splice(index, this.done.length, { text, end });
    return { section: index, lines };
  }
}

const answer = (message: HighlightAnswer) => postMessage(message);
