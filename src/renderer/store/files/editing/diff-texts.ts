import { type Changes, movedOffset } from './changes';

/** Returns what makes `after` of `before`. */
export function diffTexts(before: string, after: string): Changes {
  const start = commonHead(before, after);
  const end = commonTail(before, after, start);
  const splice = { from: start, to: before.length - end, text: after.slice(start, after.length - end) };
  return splice.from === splice.to && splice.text === '' ? [] : [splice];
}

/** How many letters two texts begin with alike. */
export function commonHead(a: string, b: string, most = Math.min(a.length, b.length)): number {
  let length = 0;
  while (length < most && a.charCodeAt(length) === b.charCodeAt(length)) length += 1;
  return length;
}

/** How many letters two texts end with alike, behind a head of that length. */
export function commonTail(a: string, b: string, head = 0): number {
  const most = Math.min(a.length, b.length) - head;
  let length = 0;
  while (length < most && a.charCodeAt(a.length - 1 - length) === b.charCodeAt(b.length - 1 - length)) length += 1;
  return length;
}

/** Returns where a cursor belongs when others have changed the text around it. */
export const translateCursor = (before: string, after: string, offset: number) =>
  movedOffset(diffTexts(before, after), offset);
