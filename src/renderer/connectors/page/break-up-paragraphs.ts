/** A paragraph is parsed again for each part of it that is drawn, and stars or brackets that nothing closes make it slow. */
const MAX_PARAGRAPH_CHARS = 2000;

/** In a list or quote, too. */
const FENCE_RE = /^[\s>]*(`{3,}|~{3,})(.*)$/;
/** What may be code, a row of a table or an item, or is blank, and so no part of a long paragraph. */
const OWN_LINE_RE = /^(?: {4}|\t)|\||^[\s>]*(?:$|(?:[-+*]|\d+[.)])\s)/;

/** Puts blank lines into paragraphs that go on for pages, as nobody writes them for people. */
export function breakUpParagraphs(markdown: string): string {
  let chars = 0;
  let fence = '';
  const lines = markdown.split('\n').map((line) => {
    const [, mark = '', info = ''] = FENCE_RE.exec(line) ?? [];
    if (fence) {
      if (mark.startsWith(fence) && !info.trim()) fence = '';
      return line;
    }
    if (mark) fence = mark;
    if (mark || OWN_LINE_RE.test(line)) chars = 0;
    const isLong = chars > MAX_PARAGRAPH_CHARS;
    chars = (isLong ? 0 : chars) + line.length;
    return isLong ? `${line.slice(0, line.search(/[^\s>]/))}\n${line}` : line;
  });
  return lines.join('\n');
}
