import type { BashMetadata } from './tool-result-metadata';

/** How much of a finished command's output is at hand; null when its result carries none. */
export function syncOutputDescriptor(meta: BashMetadata) {
  if (meta.stdout === null) return null;
  return {
    completeness: meta.outputTruncated ? ('tail' as const) : ('complete' as const),
    stdoutTotalBytes: meta.stdoutTotalBytes,
    stderrTotalBytes: meta.stderrTotalBytes,
    stdoutRetainedBytes: null,
  };
}

/** Returns the command's output, with `stderr` at the end and on a line of its own. */
export function rawBody(meta: BashMetadata | null | undefined): string | null {
  const stdout = meta?.stdout ?? null;
  if (stdout === null) return null;
  const stderr = meta?.stderr ?? '';
  const lineFeed = stdout && stderr && !stdout.endsWith('\n') ? '\n' : '';
  return stdout + lineFeed + stderr;
}

export function formatOutputBytes(count: number) {
  if (count < 10_000) return `${count.toLocaleString()} bytes`;
  if (count < 1_000_000) return `${Math.round(count / 1024).toLocaleString()} KB`;
  return `${(count / 1024 / 1024).toFixed(1)} MB`;
}

/** Returns the text for a place where a stream has skipped output. */
export function gapNotice(bytes: number) {
  return `\n… ${formatOutputBytes(bytes)} not shown\n`;
}

/** Counts without `TextEncoder`, which takes thirty times as long for short texts. Output arrives in many of them. */
export function utf8ByteLength(text: string) {
  let bytes = text.length;
  for (let at = 0; at < text.length; at++) {
    if (text.charCodeAt(at) < 0x80) continue;
    const code = text.codePointAt(at) as number;
    bytes += code < 0x800 ? 1 : 2;
    if (code > 0xffff) at++; // its two halves take four bytes
  }
  return bytes;
}
