/** Texts are compared in pieces of this length first, which is many times faster than letter by letter. */
const PIECE = 4096;

/** Returns how many characters two texts have in common at their beginning. */
export function commonHead(a: string, b: string): number {
  const most = Math.min(a.length, b.length);
  let length = 0;
  while (length < most && a.slice(length, length + PIECE) === b.slice(length, length + PIECE)) length += PIECE;
  while (length < most && a.charCodeAt(length) === b.charCodeAt(length)) length += 1;
  return Math.min(length, most);
}

/** Returns how many characters two texts have in common at their end, outside of the first `head` characters. */
export function commonTail(a: string, b: string, head: number): number {
  const most = Math.min(a.length, b.length) - head;
  const pieceOf = (text: string, length: number) => text.slice(text.length - length - PIECE, text.length - length);
  let length = 0;
  while (length + PIECE <= most && pieceOf(a, length) === pieceOf(b, length)) length += PIECE;
  while (length < most && a.charCodeAt(a.length - 1 - length) === b.charCodeAt(b.length - 1 - length)) length += 1;
  return length;
}
