import type { FileHandle } from 'node:fs/promises';
import { extname } from 'node:path';
import { openFile } from './files';
import { readBytes } from './text-window';

const HEAD_BYTES = 8192;

const SIGNATURES: [mime: string, offset: number, bytes: string][] = [
  ['image/png', 0, '\x89PNG\r\n\x1a\n'],
  ['image/jpeg', 0, '\xff\xd8\xff'],
  ['image/gif', 0, 'GIF8'],
  ['image/webp', 8, 'WEBP'],
  ['image/bmp', 0, 'BM'],
  ['image/x-icon', 0, '\0\0\x01\0'],
  ['image/avif', 4, 'ftypavif'],
  ['image/heic', 4, 'ftypheic'],
  ['image/heic', 4, 'ftypheix'],
  ['image/heif', 4, 'ftypmif1'],
  ['image/tiff', 0, 'II*\0'],
  ['image/tiff', 0, 'MM\0*'],
  ['application/pdf', 0, '%PDF-'],
  ['application/zip', 0, 'PK\x03\x04'],
  ['application/gzip', 0, '\x1f\x8b'],
  ['application/x-7z-compressed', 0, '7z\xbc\xaf\x27\x1c'],
  ['application/wasm', 0, '\0asm'],
  ['application/x-elf', 0, '\x7fELF'],
  ['application/vnd.sqlite3', 0, 'SQLite format 3\0'],
  ['audio/mpeg', 0, 'ID3'],
  ['audio/ogg', 0, 'OggS'],
  ['audio/wav', 8, 'WAVE'],
  ['video/mp4', 4, 'ftyp'],
  ['video/webm', 0, '\x1a\x45\xdf\xa3'],
];

export interface Sniff {
  kind: 'text' | 'binary';
  mime_guess: string | null;
}

/** Recognises a file's type by its first bytes. One with a null byte, and a PDF, can't be shown as text. */
export async function sniff(file: FileHandle): Promise<Sniff> {
  return judge(await readBytes(file, 0, HEAD_BYTES));
}

/** Returns null if the file can't be opened. Reading it will then give the reason. */
export async function sniffAt(path: string): Promise<Sniff | null> {
  const file = await openFile(path).catch(() => null);
  if (file === null || typeof file === 'string') return null;
  return sniff(file)
    .catch(() => null)
    .finally(() => file.close());
}

/**
 * Recognises a file by its end if it begins with null bytes only. A log looks like this after it was emptied while its
 * program kept writing.
 */
export async function sniffEnd(file: FileHandle, size: number): Promise<Sniff> {
  const head = await readBytes(file, 0, HEAD_BYTES);
  const isHole = head.every((byte) => byte === 0);
  return judge(isHole ? await readBytes(file, Math.max(size - HEAD_BYTES, 0), HEAD_BYTES) : head);
}

function judge(head: Buffer): Sniff {
  const known = SIGNATURES.find(
    ([, offset, bytes]) => head.toString('latin1', offset, offset + bytes.length) === bytes,
  );
  const mime = known?.[0] ?? null;
  const binary = head.includes(0) || mime === 'application/pdf';
  return { kind: binary ? 'binary' : 'text', mime_guess: binary ? mime : null };
}

const BY_EXTENSION = new Map([
  ['.avi', 'video/x-msvideo'],
  ['.css', 'text/css'],
  ['.csv', 'text/csv'],
  ['.doc', 'application/msword'],
  ['.docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'],
  ['.flac', 'audio/flac'],
  ['.gif', 'image/gif'],
  ['.htm', 'text/html'],
  ['.html', 'text/html'],
  ['.ics', 'text/calendar'],
  ['.jpeg', 'image/jpeg'],
  ['.jpg', 'image/jpeg'],
  ['.js', 'text/javascript'],
  ['.json', 'application/json'],
  ['.log', 'text/plain'],
  ['.m4a', 'audio/mp4'],
  ['.md', 'text/markdown'],
  ['.mov', 'video/quicktime'],
  ['.mp3', 'audio/mpeg'],
  ['.mp4', 'video/mp4'],
  ['.png', 'image/png'],
  ['.pptx', 'application/vnd.openxmlformats-officedocument.presentationml.presentation'],
  ['.svg', 'image/svg+xml'],
  ['.tar', 'application/x-tar'],
  ['.txt', 'text/plain'],
  ['.wav', 'audio/wav'],
  ['.xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'],
  ['.xml', 'application/xml'],
  ['.zip', 'application/zip'],
]);

/** Returns the likely type of a file from its name, for content that can't be recognised. */
export function contentTypeOf(path: string): string {
  return BY_EXTENSION.get(extname(path).toLowerCase()) ?? 'application/octet-stream';
}
