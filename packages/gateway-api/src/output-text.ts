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

/** What the command wrote, errors last and on a line of their own. */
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

/** Stands where a stream skipped output. */
export function gapNotice(bytes: number) {
  return `\n… ${formatOutputBytes(bytes)} not shown\n`;
}

const encoder = new TextEncoder();

export function utf8ByteLength(text: string) {
  return encoder.encode(text).length;
}
