/** Longer code gets no colours. Counted in UTF-16 code units. */
export const HIGHLIGHT_MAX_CHARS = 200_000;

/** A piece of a line in one colour. Without `color`, it has that of the text around it. */
export interface CodeToken {
  text: string;
  color?: string;
}

/** The tokens of each line. */
export type CodeLines = readonly (readonly CodeToken[])[];

/** Lines that take the place of others. */
export interface LineEdit {
  from: number;
  removed: number;
  added: readonly string[];
}

/** Sent with the current text whenever it changes, and with null once no view shows it any more. */
interface TextRequest {
  id: number;
  filename: string;
  text: string | null;
}

/**
 * Sent for each edit of a text that people write. The first one brings the whole text. Colours come back with the lines
 * that they belong to, which may have moved meanwhile.
 */
interface EditRequest {
  id: number;
  filename: string;
  edit: LineEdit;
  /** Counts the edits. */
  version: number;
}

export type HighlightRequest = TextRequest | EditRequest;

export interface ColoredSection {
  section: number;
  lines: CodeLines;
}

export interface ColoredLines {
  version: number;
  from: number;
  lines: CodeLines;
}

export type HighlightAnswer = { id: number } & (ColoredSection | ColoredLines | { error: unknown });

/** Ends a section. The lines after it are highlighted as if they began a new text. */
export const AFRESH = '\f';

const SECTION_LINES = 40;
const SECTION_CHARS = 4000;

/**
 * Code is highlighted and drawn in sections, so that no step blocks the page for long. Where a section ends depends
 * only on the text before it: text that grows at its end changes only its last section.
 */
export function sectionsOf(text: string): string[] {
  const sections: string[][] = [];
  let chars = 0;
  for (const line of text.split('\n')) {
    const last = sections.at(-1);
    if (!last || last.length === SECTION_LINES || chars > SECTION_CHARS || last.at(-1)?.endsWith(AFRESH)) {
      sections.push([line]);
      chars = line.length;
    } else {
      last.push(line);
      chars += line.length;
    }
  }
  return sections.map((lines) => lines.join('\n'));
}
