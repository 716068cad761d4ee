import type { FileHandle } from 'node:fs/promises';

const LINE_FEED = 10;
const FIRST_READ_BYTES = 256 * 1024;
/**
 * How many bytes are read beyond the cap: the rest of a character that the cap would cut, and one byte that shows
 * whether more follows.
 */
const SPARE_BYTES = 4;

/** Consecutive lines of a file. If more follows, the last line feed is left out, so that windows join with one. */
export interface TextWindow {
  text: string;
  lines: number;
  /** The position of the first line in the file, in bytes. */
  start: number;
  /** The position of the next window; null if there is none. */
  next: number | null;
  /** Whether the byte cap left something out. */
  capped: boolean;
  /** Whether the last line was cut because it is longer than the cap. */
  cut: boolean;
}

/** Reads lines from a position on. Skips `skip` lines, and then returns up to `most` lines within `cap` bytes. */
export async function readLines(
  file: FileHandle,
  from: number,
  { skip, most, cap }: { skip: number; most: number; cap: number },
): Promise<TextWindow> {
  // Windows are usually far smaller than the cap, so little is read at first.
  for (let size = FIRST_READ_BYTES; ; size *= 8) {
    const wanted = Math.min(size, cap + SPARE_BYTES);
    const bytes = await readBytes(file, from, wanted);
    const window = firstLines(bytes, { skip, most, cap });
    const more = window.end < bytes.length;
    const complete = bytes.length < wanted || wanted === cap + SPARE_BYTES || (window.full && more);
    if (!complete) continue;
    const stuck = window.lines === 0 && !window.full;
    const ended = more && bytes[window.end - 1] === LINE_FEED && window.end > window.start;
    return {
      text: bytes.toString('utf8', window.start, ended ? window.end - 1 : window.end),
      lines: window.lines,
      start: from + window.start,
      next: more && !stuck ? from + window.end : null,
      capped: more && !window.full,
      cut: window.cut,
    };
  }
}

function firstLines(bytes: Buffer, { skip, most, cap }: { skip: number; most: number; cap: number }) {
  const within = bytes.subarray(0, cap);
  const skipped = passLines(within, 0, skip);
  if (skipped.lines < skip) return { start: within.length, end: within.length, lines: 0, full: false, cut: false };
  const start = skipped.end;
  const { end, lines } = passLines(within, start, most);
  const window = { start, end, lines, full: lines === most, cut: false };
  if (window.full || end === within.length) return window;
  if (bytes.length === within.length) return { ...window, end: bytes.length, lines: lines + 1 };
  if (lines > 0) return window;
  const cutAt = characterEnd(bytes, within.length);
  return { ...window, end: cutAt, lines: 1, cut: cutAt < bytes.length };
}

/** Reads the last `count` lines before `size`. Returns up to `most` of them, the first ones, within `cap` bytes. */
export async function readLastLines(
  file: FileHandle,
  size: number,
  { count, most, cap }: { count: number; most: number; cap: number },
): Promise<TextWindow> {
  for (let wanted = FIRST_READ_BYTES; ; wanted *= 8) {
    const length = Math.min(wanted, cap, size);
    const bytes = await readBytes(file, size - length, length);
    let start = bytes.length;
    let lines = 0;
    while (lines < count && start > 0) {
      start = lineStart(bytes, start);
      lines++;
    }
    const open = start === 0 && length < size; // the first line may begin before this piece
    if (open && length < cap) continue;
    if (open) start = characterEnd(bytes, 0);
    const kept = lines > most ? passLines(bytes, start, most) : { end: bytes.length, lines };
    const more = kept.end < bytes.length;
    return {
      text: bytes.toString('utf8', start, more && kept.lines > 0 ? kept.end - 1 : kept.end),
      lines: kept.lines,
      start: size - length + start,
      next: more ? size - length + kept.end : null,
      capped: open,
      cut: open,
    };
  }
}

/** Reads `length` bytes from a position. Returns fewer only at the end of the file. */
export async function readBytes(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const bytes = Buffer.allocUnsafe(length);
  let filled = 0;
  while (filled < length) {
    const { bytesRead } = await file.read(bytes, filled, length - filled, position + filled);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return bytes.subarray(0, filled);
}

/** Skips up to `count` lines that end in a line feed. */
function passLines(bytes: Buffer, from: number, count: number) {
  let end = from;
  let lines = 0;
  while (lines < count) {
    const feed = bytes.indexOf(LINE_FEED, end);
    if (feed < 0) break;
    end = feed + 1;
    lines++;
  }
  return { end, lines };
}

/** Returns the beginning of the line that ends before `end`. Its line feed belongs to it. */
function lineStart(bytes: Buffer, end: number): number {
  return end < 2 ? 0 : bytes.lastIndexOf(LINE_FEED, end - 2) + 1;
}

/** Returns the end of the UTF-8 character that contains this position. */
function characterEnd(bytes: Buffer, at: number): number {
  let end = at;
  while (end < at + 3 && end < bytes.length && ((bytes[end] as number) & 0xc0) === 0x80) end++;
  return end;
}
