// Descriptions of issues are markdown, with elements that only Linear knows.

/** Matches the note at the end of a description that a list has cut short. */
const TRUNCATION_NOTE_RE = /\(truncated, use (`?)get_issue\1 for full description\)$/;
const ISSUE_TAG_RE = /<issue(\s[^<>]*)?>([A-Z]+-\d+)<\/issue>/g;

/** Ends a description that was cut short with "…", and without the half of a link. */
export function cleanTruncatedDescription(text: string): string {
  const trimmed = text.trimEnd();
  const start = trimmed.search(TRUNCATION_NOTE_RE);
  if (start < 0) return text;
  const rest = dropOpenBracket(dropOpenLink(trimmed.slice(0, start).trimEnd())).trimEnd();
  return rest && `${rest}…`;
}

/** Drops a link without its end: "Ask [Ada](https://exa" becomes "Ask ". */
function dropOpenLink(text: string): string {
  for (let at = text.indexOf('](', text.lastIndexOf(')') + 1); at >= 0; at = text.indexOf('](', at + 1)) {
    const labelFrom = text.lastIndexOf(']', at - 1) + 1;
    const start = text.slice(labelFrom, at).indexOf('[');
    if (start >= 0) return dropFrom(text, labelFrom + start);
  }
  return text;
}

/** Drops the beginning of a link: "Ask [Ad" becomes "Ask ". */
function dropOpenBracket(text: string): string {
  const start = text.indexOf('[', text.lastIndexOf(']') + 1);
  return start < 0 ? text : dropFrom(text, start);
}

/** Returns the text up to a link, also without the "!" that would make the link an image. */
const dropFrom = (text: string, start: number) => text.slice(0, text[start - 1] === '!' ? start - 1 : start);

/** Makes links of other issues that the description mentions. */
export const linkifyDescription = (text: string): string =>
  text.replace(ISSUE_TAG_RE, (_, attributes = '', id) => {
    const [, href = ''] = /\shref="([^"\s]*)"/.exec(attributes) ?? [];
    return `[${id}](<${href.startsWith(`${__LINEAR_SITE__}/`) ? href : `${__LINEAR_SITE__}/issue/${id}`}>)`;
  });
