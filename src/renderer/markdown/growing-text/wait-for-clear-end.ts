import { useEffect, useState } from 'react';
import { useGrown } from './grow-last-result';

const REST_MS = 300;
/** A text that first appears with at most this many characters is taken for the first piece of a longer one. */
const FIRST_PIECE_CHARS = 20;
/** After this many characters, an opening mark without a closing one counts as text, as in "**kwargs". */
const PAIR_CHARS = 160;
const FORMULA_CHARS = 2000;

const FORMULA_END_RE = /(?:\$|\\\))[ \t]*$/;
const FENCE_RE = /^[\s>]*(`{3,}(?!.*`)|~{3,})/;
/** Matches a line that may end the code in which it stands. */
const FENCE_START_RE = /^[\s>]*[`~]+[ \t]*$/;
const ROW_RE = /^[\s>]*\|/;
const LINK_DEFINITION_RE = /^\[[^\]^][^\]]*\]:[ \t]*\S+/;

/**
 * Matches a line that may become something else: a list, a heading, a rule, code, a definition, or, where only markers
 * stand so far, a paragraph and not a card.
 */
const UNCLEAR_LINE_RE =
  /^[\s>]*(?:(?:[-+*=#`~$|]+|\d+[.)]?|[-+*] \[[ x]\])[ \t]*|(?:`{3,}|~{3,})[^`]*|\[[^\]]*(?:\]:?[ \t]*)?|(?:⟦[^⟧]*⟧\s*)+)$/;

/** Match what is complete, in the order in which it is read: code, escapes, markers, formulas, links, emphasis. */
const COMPLETE_RES = [
  /(?<!`)(`+)(?!`)[^\n]*?[^`\n]\1(?!`)/g,
  /\\(?:[^\w\s([)\]]|_)|\(\$+\)/g,
  /⟦[^⟧\n]*⟧/g,
  /\\\([\s\S]*?\\\)|\\\[[\s\S]*?\\\]|\$\$[\s\S]*?\$\$|\$(?=[^\s\d$])[^\n$]*(?:(?<!\s)\$(?=[^\d$])|\s(?=\$\S))/g,
  /!?\[[^[\]\n]*\](?:\([^()\n]*(?:\([^()\n]*\)[^()\n]*)*\)|\[[^[\]\n]*\]|(?=[^([]))/g,
  /(?<!\*)(\*{1,3})(?=[^\s*])[^\n]*?[^\s*]\1(?!\*)|(?<!\w)(_{1,3})(?=[^\s_])[^\n]*?[^\s_]\2(?!\w)|~~[^\n]*?~~/g,
];
/**
 * Matches the opening of a formula. Within a line, "$$" and "\(" may also be money or a path, so they count only for
 * 400 characters.
 */
const OPEN_FORMULA_RE = /\\\[|^[\s>]*\$\$|(?:\\\(|\$\$)(?=[\s\S]{0,400}(?![\s\S]))/m;
/** Matches an unfinished address of any length. A space ends an address, except in a file's name or before a title. */
const OPEN_ADDRESS_RE = /^(?:⟦(?:\S*|file:.*)|!?\[[^\]]*\](?:\[[^\]]*|\((?:<[^>]*|\S*(?:\s+["'(].*)?)))$/;
/** Matches each opening mark, or the beginning of one. */
const OPEN_RE = /[`⟦]|!?\[|\*(?=\S|$)|(?<!\w)_(?=\S|$)|~~|\$(?=[^\s\d]|$)|(?<!\S)!$|[~\\]$|<[^\s>]*$|&[#\w]*$/g;

/** What the complete lines of a text tell of how its last line will be read. */
interface ReadLines {
  text: string;
  /** Where the last line begins. */
  end: number;
  /** Where the last line's paragraph begins. */
  paragraph: number;
  /** The mark that opened the code in which the last line stands. */
  fence: string;
  /** How many rows of a table stand directly above the last line, and where the first one begins. */
  rows: number;
  table: number;
}

/**
 * Returns a growing text without its end while that is ambiguous, since it could be drawn as something else for a
 * moment. What was returned once stays. When the text has rested, returns all of it with a line break, so that a
 * formula alone in the last line is set large.
 */
export function useClearEnd(text: string): string {
  const lines = useGrown<ReadLines>((before) => readLines(text, before));
  const clearEnd = endOfClear(lines);
  // A backslash at the end of a line is a line break only once something follows.
  const end = text.startsWith('\\\n', clearEnd - 2) ? clearEnd - 2 : clearEnd;
  const [rested, setRested] = useState(end < text.length && text.length <= FIRST_PIECE_CHARS ? '' : text);
  const clear = useGrown<string>((before = '') => {
    const length = text === rested ? text.length : end;
    return before.length > length && text.startsWith(before) ? before : text.slice(0, length);
  });
  const isUnclear = text !== rested && (clear.length < text.length || FORMULA_END_RE.test(text));
  useEffect(() => {
    if (!isUnclear) return;
    const timer = setTimeout(() => setRested(text), REST_MS);
    return () => clearTimeout(timer);
  }, [isUnclear, text]);
  return text === rested ? `${text}\n` : clear;
}

function readLines(text: string, before?: ReadLines): ReadLines {
  const hasGrown = before && text.startsWith(before.text.slice(0, before.end));
  const lines = hasGrown ? { ...before, text } : { text, end: 0, paragraph: 0, fence: '', rows: 0, table: 0 };
  for (let next = text.indexOf('\n', lines.end); next >= 0; next = text.indexOf('\n', lines.end)) {
    const line = text.slice(lines.end, next);
    const [, fence = ''] = FENCE_RE.exec(line) ?? [];
    const isRow = !lines.fence && ROW_RE.test(line);
    if (isRow && lines.rows === 0) lines.table = lines.end;
    lines.rows = isRow ? lines.rows + 1 : 0;
    lines.end = next + 1;
    if (fence || !/[^\s>]/.test(line)) lines.paragraph = lines.end;
    if (!lines.fence) lines.fence = fence;
    else if (fence.startsWith(lines.fence) && line.trimEnd().endsWith(fence)) lines.fence = '';
  }
  return lines;
}

function endOfClear({ text, end, paragraph, fence, rows, table }: ReadLines): number {
  const line = text.slice(end);
  // The digits can be the whole answer, so they show. A dot after them may begin a list.
  if (end === 0 && /^\d+[.)]?[ \t]*$/.test(line)) return Number(/\D|$/.exec(line)?.index);
  const isRow = ROW_RE.test(line);
  // Without the line below it, the head of a table is text.
  if (rows === 1 && (isRow || !line)) return table;
  if (fence) return FENCE_START_RE.test(line) ? end : text.length;
  if (UNCLEAR_LINE_RE.test(line)) return end;
  if (isRow) return end;
  // An unfinished title would make the definition invalid, and links to it would show as text. So the title waits.
  const [definition] = LINK_DEFINITION_RE.exec(line) ?? [];
  if (definition) return end + definition.length;

  const start = Math.max(paragraph, text.length - FORMULA_CHARS);
  let open = text.slice(start);
  for (const complete of COMPLETE_RES) open = open.replace(complete, (found) => 'x'.repeat(found.length));
  const formula = open.search(OPEN_FORMULA_RE);
  const clearOfFormulas = formula < 0 ? text.length : start + formula;
  const last = open.slice(open.lastIndexOf('\n') + 1);
  for (const { index } of last.matchAll(OPEN_RE)) {
    const isAwaited = last.length - index <= PAIR_CHARS || OPEN_ADDRESS_RE.test(last.slice(index));
    if (isAwaited) return Math.min(clearOfFormulas, text.length - last.length + index);
  }
  return clearOfFormulas;
}
