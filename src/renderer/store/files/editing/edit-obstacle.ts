import { lineEndingObstacle } from '@vorn/client-core/text/line-endings';
import type { TextWindow } from '../outcomes';

export type EditObstacle = 'too-long' | 'not-utf8' | 'bare-cr' | 'mixed';

/** How much of a text is read at a time. A text with more lines can't be edited. */
export const READ_WINDOW_LINES = 5000;

/** Editing more than this makes the window slow. */
export const EDITABLE_MAX_CHARS = 200_000;

/** Returns why a text must not be edited: saving it would lose what the text does not show. Null when it may be. */
export function editObstacle(text: Omit<TextWindow, 'lines' | 'token'>): EditObstacle | null {
  const isPart = text.nextByteOffset !== null || text.byteCappedAt !== null || text.lineTruncated;
  if (isPart || text.content.length > EDITABLE_MAX_CHARS) return 'too-long';
  // The decoder puts this sign in place of invalid bytes. The rare file that really contains it can't be edited either.
  if (text.content.includes('\ufffd')) return 'not-utf8';
  return lineEndingObstacle(text.content);
}

/** Whether a file with this text can be edited. */
export function isEditable(content: string): boolean {
  const whole = { content, nextByteOffset: null, byteCappedAt: null, lineTruncated: false };
  return countLines(content) <= READ_WINDOW_LINES && editObstacle(whole) === null;
}

/** Counts lines like devices do: a line feed at the end begins no further line. */
function countLines(text: string): number {
  let lines = text.endsWith('\n') ? 0 : 1;
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) lines += 1;
  return lines;
}
