/** A piece of a line in the briefing. */
export type InlinePart =
  { type: 'text' | 'bold' | 'code' | 'citation'; text: string } | { type: 'link'; text: string; target: string };

/**
 * Divides a line into bold text, links, code, citations and plain text. A mark without its closing one is plain text.
 * The agent may write anything, also ten thousand opening brackets, so no part of the line is searched twice for the
 * same sign. `signs` are the signs that may begin something.
 */
export function scanInline(line: string, signs = '*[`⟦'): InlinePart[] {
  const boldEnd = searchOnwards(line, '**');
  const labelEnd = searchOnwards(line, ']');
  const targetEnd = searchOnwards(line, ')');
  const codeEnd = searchOnwards(line, '`');
  const citationEnd = searchOnwards(line, '⟧');
  const breakInBold = searchOnwards(line, '\n');
  const breakInTarget = searchOnwards(line, '\n');

  /** Returns the part that begins at a place, with its end. */
  const partAt = (start: number): [InlinePart, number] | null => {
    const from = start + 1;
    switch (line[start]) {
      case '*': {
        if (line[from] !== '*') return null;
        const end = boldEnd(start + 3);
        return end < breakInBold(start + 2) ? [{ type: 'bold', text: line.slice(start + 2, end) }, end + 2] : null;
      }
      case '[': {
        const middle = labelEnd(from);
        if (middle === from || line[middle + 1] !== '(') return null;
        const end = targetEnd(middle + 2);
        if (end >= breakInTarget(middle + 2)) return null;
        return [{ type: 'link', text: line.slice(from, middle), target: line.slice(middle + 2, end) }, end + 1];
      }
      case '`':
      case '⟦': {
        const isCode = line[start] === '`';
        const end = (isCode ? codeEnd : citationEnd)(from);
        if (end === from || end === Number.POSITIVE_INFINITY) return null;
        return [{ type: isCode ? 'code' : 'citation', text: line.slice(from, end) }, end + 1];
      }
      default:
        return null;
    }
  };

  const parts: InlinePart[] = [];
  let textStart = 0;
  for (let place = 0; place < line.length; ) {
    const found = signs.includes(line.charAt(place)) ? partAt(place) : null;
    if (!found) {
      place++;
      continue;
    }
    if (textStart < place) parts.push({ type: 'text', text: line.slice(textStart, place) });
    parts.push(found[0]);
    textStart = place = found[1];
  }
  if (textStart < line.length) parts.push({ type: 'text', text: line.slice(textStart) });
  return parts;
}

/**
 * Returns a function that finds the next place of a sign; Infinity if there is none. Each call must start at or after
 * the place where the last one started.
 */
function searchOnwards(text: string, sign: string) {
  let next = -1;
  return (from: number) => {
    if (next < from) {
      const found = text.indexOf(sign, from);
      next = found < 0 ? Number.POSITIVE_INFINITY : found;
    }
    return next;
  };
}
