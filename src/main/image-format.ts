/** The bytes by which each format is recognised, as texts at certain offsets. Pages can show all these formats. */
const SIGNATURES: [mimeType: string, ...starts: [offset: number, text: string][]][] = [
  ['image/png', [0, '\x89PNG\r\n\x1a\n']],
  ['image/jpeg', [0, '\xff\xd8\xff']],
  ['image/gif', [0, 'GIF87a']],
  ['image/gif', [0, 'GIF89a']],
  ['image/webp', [0, 'RIFF'], [8, 'WEBP']],
  ['image/bmp', [0, 'BM'], [15, '\x00\x00\x00']], // the zero bytes tell an image from a text that begins with "BM"
  ['image/x-icon', [0, '\x00\x00\x01\x00']],
  ['image/avif', [4, 'ftypavif']],
  ['image/avif', [4, 'ftypavis']],
];

const SVG_START = /^\s*(<\?xml[^>]*>\s*)?<svg[\s>]/i;

/** Returns the type of an image from its first bytes, whatever its name is; null for anything else. */
export function imageMimeFromBuffer(bytes: Uint8Array): string | null {
  const head = Buffer.from(bytes.subarray(0, 256));
  const text = head.toString('latin1');
  const signature = SIGNATURES.find(([, ...starts]) =>
    starts.every(([offset, start]) => text.startsWith(start, offset)),
  );
  return signature?.[0] ?? (SVG_START.test(head.toString('utf8')) ? 'image/svg+xml' : null);
}
