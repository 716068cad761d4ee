/** A piece of a line in one colour; without one it has that of the text around it. */
export interface CodeToken {
  text: string;
  color?: string;
}

/** The tokens of each line. */
export type CodeLines = readonly (readonly CodeToken[])[];

/** The text as it is now, again whenever it changes; null once nobody looks at it any more. */
export interface HighlightRequest {
  id: number;
  filename: string;
  text: string | null;
}

export type HighlightAnswer = { id: number; section: number; lines: CodeLines } | { id: number; error: unknown };

export const SECTION_LINES = 40;

/** Code is highlighted and drawn in sections, so that a growing text changes its last one alone. */
export function sectionsOf(text: string): string[] {
  const lines = text.split('\n');
  const count = Math.ceil(lines.length / SECTION_LINES);
  return Array.from({ length: count }, (_, index) =>
    lines.slice(index * SECTION_LINES, (index + 1) * SECTION_LINES).join('\n'),
  );
}
