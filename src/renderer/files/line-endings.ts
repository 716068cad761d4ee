export type LineEnding = 'lf' | 'crlf';

// Fields of a page know line feeds alone: a text is edited with those, and saved with its own.

export function detectLineEnding(text: string): LineEnding {
  return text.includes('\r\n') ? 'crlf' : 'lf';
}

export function normalizeLineEndings(text: string) {
  return text.replace(/\r\n?/g, '\n');
}

export function restoreLineEndings(text: string, ending: LineEnding) {
  return ending === 'crlf' ? text.replaceAll('\n', '\r\n') : text;
}

/** Why a text would not come back as it was from being edited; null when it would. */
export function lineEndingObstacle(text: string): 'bare-cr' | 'mixed' | null {
  if (/\r(?!\n)/.test(text)) return 'bare-cr';
  return text.includes('\r\n') && /(?<!\r)\n/.test(text) ? 'mixed' : null;
}
