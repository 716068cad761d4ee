import { commonHead, commonTail } from './common-ends';
import { listDifferences } from './list-differences';
import { isInWord, splitLines, splitWords } from './split-text';
import { type Changes, changedPart, type Splice } from './text-changes';

/** How many changed letters are compared word by word. More would take too long. */
const MOST_BY_WORD = 20_000;

/** Returns the changes from `before` to `after`: whole lines, or whole words in lines that are partly the same. */
export function diffTexts(before: string, after: string): Changes {
  if (before === after) return [];
  const start = before.slice(0, commonHead(before, after)).lastIndexOf('\n') + 1;
  const end = commonLinesAtEnd(before, after, start);
  const lines = splitLines(before.slice(start, before.length - end));
  const newLines = splitLines(after.slice(start, after.length - end));
  const changes: Splice[] = [];
  let left = MOST_BY_WORD;
  const addDifference = (from: number, old: string, text: string) => {
    const { head, tail } = commonWords(old, text);
    const rest = old.slice(head, old.length - tail);
    const newRest = text.slice(head, text.length - tail);
    if (rest !== '' && newRest !== '') left -= rest.length + newRest.length;
    if (rest !== '' && newRest !== '' && left >= 0) addWords(from + head, rest, newRest, changes);
    else if (rest !== newRest) addSplice({ from: from + head, to: from + head + rest.length, text: newRest }, changes);
  };

  let at = start;
  let line = 0;
  for (const { from, to, otherFrom, otherTo } of listDifferences(lines, newLines)) {
    at += lengthOf(lines, line, from);
    line = to;
    for (const [old, text] of inPairs(lines.slice(from, to), newLines.slice(otherFrom, otherTo))) {
      addDifference(at, old, text);
      at += old.length;
    }
  }
  return changes;
}

/** Adds a splice, and joins it with the previous one if they touch. Nobody else's words can then be merged in between. */
function addSplice(splice: Splice, changes: Splice[]) {
  const latest = changes.at(-1);
  if (latest?.to !== splice.from) {
    changes.push(splice);
    return;
  }
  latest.to = splice.to;
  latest.text += splice.text;
}

/** Returns which of the old lines have become which of the new ones, as pieces of text. */
function inPairs(lines: readonly string[], newLines: readonly string[]): [string, string][] {
  const lineByLine = (from: number, to: number, otherFrom: number) =>
    lines.slice(from, to).map((line, i): [string, string] => [line, newLines[otherFrom + i] ?? '']);
  if (lines.length === newLines.length) return lineByLine(0, lines.length, 0);
  // Lines that were put into a block stay the same but for their indent.
  const trimmed = (text: string) => text.trim();
  const pairs: [string, string][] = [];
  let done = 0;
  let otherDone = 0;
  for (const { from, to, otherFrom, otherTo } of listDifferences(lines.map(trimmed), newLines.map(trimmed))) {
    pairs.push(...lineByLine(done, from, otherDone));
    pairs.push([lines.slice(from, to).join(''), newLines.slice(otherFrom, otherTo).join('')]);
    done = to;
    otherDone = otherTo;
  }
  return [...pairs, ...lineByLine(done, lines.length, otherDone)];
}

/** Returns the same changes without letters that are as before. Somebody who undoes their typing has changed nothing. */
export function withoutUnchanged(changes: Changes, text: string): Changes {
  return changes.flatMap((change) => {
    const old = text.slice(change.from, change.to);
    const head = commonHead(old, change.text);
    const tail = commonTail(old, change.text, head);
    const put = change.text.slice(head, change.text.length - tail);
    const [from, to] = [change.from + head, change.to - tail];
    return from === to && put === '' ? [] : [{ from, to, text: put }];
  });
}

/** Extends the changes to whole words: somebody who types in a word changes all of it. */
export function inWholeWords(changes: Changes, text: string): Changes {
  const whole: { from: number; to: number; parts: Splice[] }[] = [];
  for (const change of changes) {
    let { from, to } = change;
    const parts = [change];
    const { length } = change.text;
    const beginsInWord = length > 0 ? isInWord(change.text, 0) : isInWord(text, to);
    const endsInWord = length > 0 ? isInWord(change.text, length - 1) : isInWord(text, from - 1);
    while (beginsInWord && isInWord(text, from - 1)) from -= 1;
    while (endsInWord && isInWord(text, to)) to += 1;
    for (let latest = whole.at(-1); latest && latest.to > from; latest = whole.at(-1)) {
      whole.pop();
      parts.unshift(...latest.parts);
      from = Math.min(from, latest.from);
      to = Math.max(to, latest.to);
    }
    whole.push({ from, to, parts });
  }
  return whole.map(({ from, to, parts }) => ({ from, to, text: changedPart(text, from, to, parts) }));
}

/** Returns how many letters differ between two texts. */
export const lettersApart = (text: string, other: string) =>
  diffTexts(text, other).reduce((sum, change) => sum + change.to - change.from + change.text.length, 0);

function commonLinesAtEnd(a: string, b: string, head: number): number {
  const length = commonTail(a, b, head);
  const isAtLine = (text: string) => length === text.length || text[text.length - length - 1] === '\n';
  if (isAtLine(a) && isAtLine(b)) return length;
  const lineEnd = a.indexOf('\n', a.length - length);
  return lineEnd < 0 ? 0 : a.length - lineEnd - 1;
}

/** Returns how many letters two texts have in common at their beginning and at their end, counting only whole words. */
function commonWords(a: string, b: string) {
  let head = commonHead(a, b);
  while (head > 0 && isInWord(a, head - 1) && (isInWord(a, head) || isInWord(b, head))) head -= 1;
  let tail = commonTail(a, b, head);
  const isWordCut = () => isInWord(a, a.length - tail - 1) || isInWord(b, b.length - tail - 1);
  while (tail > 0 && isInWord(a, a.length - tail) && isWordCut()) tail -= 1;
  return { head, tail };
}

/** Adds the words that differ between two pieces of text, of which the first begins at `at`. */
function addWords(at: number, before: string, after: string, changes: Splice[]) {
  const words = splitWords(before);
  const newWords = splitWords(after);
  let start = at;
  let word = 0;
  for (const { from, to, otherFrom, otherTo } of listDifferences(words, newWords)) {
    start += lengthOf(words, word, from);
    const end = start + lengthOf(words, from, to);
    addSplice({ from: start, to: end, text: newWords.slice(otherFrom, otherTo).join('') }, changes);
    start = end;
    word = to;
  }
}

function lengthOf(items: readonly string[], from: number, to: number): number {
  let length = 0;
  for (let i = from; i < to; i++) length += (items[i] as string).length;
  return length;
}
