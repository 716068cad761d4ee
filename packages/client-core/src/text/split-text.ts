/** Letters that form words. In scripts without spaces between words, which are left out, each letter counts as a word. */
const IN_WORD =
  /[[\p{L}\p{M}\p{N}]--[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Thai}\p{scx=Laoo}\p{scx=Khmr}\p{scx=Mymr}]]/v;
const ASCII_IN_WORD = Array.from({ length: 128 }, (_, code) => /\w/.test(String.fromCharCode(code)));

/** Whether the letter at that place makes words with its neighbours. */
export function isInWord(text: string, at: number): boolean {
  const code = text.charCodeAt(at);
  return code < 128 ? ASCII_IN_WORD[code] === true : IN_WORD.test(text.charAt(at));
}

/** Each line with its line feed. */
export function splitLines(text: string): string[] {
  const lines: string[] = [];
  for (let from = 0, to = 0; from < text.length; from = to) {
    to = text.indexOf('\n', from) + 1 || text.length;
    lines.push(text.slice(from, to));
  }
  return lines;
}

/** Returns the words, the runs of spaces, and all other characters one by one. */
export function splitWords(text: string): string[] {
  const words: string[] = [];
  for (let from = 0, to = 0; from < text.length; from = to) {
    to = from + 1;
    if (isInWord(text, from)) while (to < text.length && isInWord(text, to)) to++;
    else if (text[from] === ' ') while (text[to] === ' ') to++;
    else to = from + String.fromCodePoint(text.codePointAt(from) ?? 0).length;
    words.push(text.slice(from, to));
  }
  return words;
}
