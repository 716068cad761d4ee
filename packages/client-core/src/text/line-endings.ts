export type LineEnding = 'lf' | 'crlf';

const LONE_CR = /\r(?!\n)/g;
const LF_WITHOUT_CR = /(?<!\r)\n/;

/** For display: terminals and old editors also end lines with a lone carriage return. */
export function breakLoneCarriageReturns(text: string): string {
  return text.replace(LONE_CR, '\n');
}

export function detectLineEnding(text: string): LineEnding {
  return text.includes('\r\n') ? 'crlf' : 'lf';
}

/** Returns the text for an editor, with line feeds only. `restoreLineEndings` brings back the file's own line endings. */
export function normalizeLineEndings(text: string): string {
  return text.replace(/\r\n?/g, '\n');
}

export function restoreLineEndings(text: string, ending: LineEnding): string {
  return ending === 'crlf' ? text.replaceAll('\n', '\r\n') : text;
}

/** Returns why editing would change a text's line endings, or null if it wouldn't. */
export function lineEndingObstacle(text: string): 'bare-cr' | 'mixed' | null {
  if (text.search(LONE_CR) >= 0) return 'bare-cr';
  return detectLineEnding(text) === 'crlf' && LF_WITHOUT_CR.test(text) ? 'mixed' : null;
}
