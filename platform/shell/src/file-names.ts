import { pathToFileURL } from 'node:url';

// On Linux, a file name can consist of any bytes. Bytes that are no valid UTF-8 appear in paths as lone surrogates:
// 0xFF as U+DCFF. The toolbox's listings use the same form.

/** Returns a path in the form that Node's file functions need. */
export function onDisk(path: string): string | Buffer {
  if (path.isWellFormed()) return path;
  const pieces = path.split(/([\udc80-\udcff])/u);
  return Buffer.concat(
    pieces.map((piece, index) => (index % 2 ? Buffer.of(piece.charCodeAt(0) - 0xdc00) : Buffer.from(piece))),
  );
}

/** Returns the "file:" URL of a path. */
export function fileURL(absolutePath: string): string {
  const path = onDisk(absolutePath);
  if (typeof path === 'string') return pathToFileURL(path).href;
  const encode = (byte: string) => `%${byte.charCodeAt(0).toString(16).padStart(2, '0')}`;
  return `file://${path.toString('latin1').replace(/[^\w./-]/g, encode)}`;
}
