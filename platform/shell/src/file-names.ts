import { pathToFileURL } from 'node:url';

// A file name on Linux is any bytes. In a path, a byte that is no part of a UTF-8 character stands as a lone surrogate:
// 0xFF as U+DCFF. That is how listings of folders name such files.

/** The path in the form that file functions need to find it. */
export function onDisk(path: string): string | Buffer {
  if (path.isWellFormed()) return path;
  const pieces = path.split(/([\udc80-\udcff])/u);
  return Buffer.concat(
    pieces.map((piece, index) => (index % 2 ? Buffer.of(piece.charCodeAt(0) - 0xdc00) : Buffer.from(piece))),
  );
}

/** The address by which programs hand a file to each other. */
export function fileURL(absolutePath: string): string {
  const path = onDisk(absolutePath);
  if (typeof path === 'string') return pathToFileURL(path).href;
  const encode = (byte: string) => `%${byte.charCodeAt(0).toString(16).padStart(2, '0')}`;
  return `file://${path.toString('latin1').replace(/[^\w./-]/g, encode)}`;
}
