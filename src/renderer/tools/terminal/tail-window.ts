import { type AnsiStyle, scanStyle } from './parse-ansi';

/** The last part of a running command's output. */
export interface TailWindow {
  text: string;
  /** Something before it is hidden. */
  truncated: boolean;
  /** Where the text begins in the whole output. */
  startChar: number;
  /** The style at the beginning of the text; undefined for the default. */
  initialStyle?: AnsiStyle;
}

const TAIL_TARGET_LINES = 150;
const TAIL_TARGET_CHARS = 20_000;
/** The window may grow to this many times its target before its start moves on. Until then, text is only appended. */
const REBASE_FACTOR = 2;

/** Returns the last part of the output so far. `previous` is what the last call for this command returned. */
export function advanceTailWindow(chunks: readonly string[], previous?: TailWindow): TailWindow {
  const total = chunks.reduce((length, chunk) => length + chunk.length, 0);
  let startChar = previous && total >= previous.startChar ? previous.startChar : 0;
  let initialStyle = startChar > 0 ? previous?.initialStyle : undefined;
  let text = textFrom(chunks, startChar);
  if (previous && startChar > 0 && !text.startsWith(previous.text)) {
    // Other output has replaced the earlier one.
    startChar = 0;
    initialStyle = undefined;
    text = textFrom(chunks, 0);
  }
  if (text.length > TAIL_TARGET_CHARS * REBASE_FACTOR || countLines(text) > TAIL_TARGET_LINES * REBASE_FACTOR) {
    const offset = tailCutOffset(text);
    const { style, tornTailLength } = scanStyle(text.slice(0, offset), initialStyle);
    const cut = offset - tornTailLength;
    startChar += cut;
    initialStyle = style;
    text = text.slice(cut);
  }
  return { text, truncated: startChar > 0, startChar, initialStyle };
}

function textFrom(chunks: readonly string[], start: number) {
  let offset = 0;
  const parts: string[] = [];
  for (const chunk of chunks) {
    if (offset + chunk.length > start) parts.push(offset < start ? chunk.slice(start - offset) : chunk);
    offset += chunk.length;
  }
  return parts.length === 1 ? (parts[0] ?? '') : parts.join('');
}

/** Returns where to cut: at the beginning of a line, if possible. */
function tailCutOffset(text: string) {
  const floor = Math.max(0, text.length - TAIL_TARGET_CHARS);
  let lines = 0;
  for (let end = text.lastIndexOf('\n'); end >= floor; end = end > 0 ? text.lastIndexOf('\n', end - 1) : -1) {
    lines += 1;
    if (lines > TAIL_TARGET_LINES) return end + 1;
  }
  const lineEnd = floor > 0 ? text.indexOf('\n', floor) : -1;
  return lineEnd >= 0 && lineEnd < text.length - 1 ? lineEnd + 1 : floor;
}

function countLines(text: string) {
  let lines = 0;
  for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', end + 1)) lines += 1;
  return lines;
}
