/*
 * Checks how a finished command's output is joined, described and measured. One factory supplies a
 * whole metadata record, so each case names just the fields that its result depends on.
 */
import { expect, test } from 'vitest';
import { formatOutputBytes, rawBody, syncOutputDescriptor, utf8ByteLength } from './output-text';
import type { BashMetadata } from './tool-result-metadata';

const meta = (changes: Partial<BashMetadata>): BashMetadata => ({
  type: 'bash',
  exitCode: 0,
  outputTruncated: false,
  durationMs: 1,
  stdout: null,
  stderr: null,
  stdoutTotalBytes: null,
  stderrTotalBytes: null,
  ...changes,
});

// A null `stdout` gives null even beside a filled `stderr`, whereas an empty one still lets
// `stderr` through.
test.each([
  { stdout: 'a', stderr: 'b', body: 'a\nb' },
  { stdout: 'a\n', stderr: 'b', body: 'a\nb' },
  { stdout: '', stderr: 'b', body: 'b' },
  { stdout: 'a', stderr: null, body: 'a' },
  { stdout: null, stderr: 'b', body: null },
])('$stdout and $stderr read as $body', ({ stdout, stderr, body }) => {
  expect(rawBody(meta({ stdout, stderr }))).toBe(body);
});

test('the descriptor says whether the output is whole', () => {
  expect(syncOutputDescriptor(meta({}))).toBeNull();
  expect(syncOutputDescriptor(meta({ stdout: 'a', stdoutTotalBytes: 1 }))).toEqual({
    completeness: 'complete',
    stdoutTotalBytes: 1,
    stderrTotalBytes: null,
    stdoutRetainedBytes: null,
  });
  expect(syncOutputDescriptor(meta({ stdout: '', outputTruncated: true }))?.completeness).toBe('tail');
});

// The limits are decimal but the divisor is 1024: 999,999 / 1024 rounds to 977, and 1,000,000
// bytes are 0.95 of 1024 × 1024, shown as 1.0.
test.each([
  [9999, `${(9999).toLocaleString()} bytes`],
  [10_000, '10 KB'],
  [999_999, '977 KB'],
  [1_000_000, '1.0 MB'],
])('%i bytes read as %j', (count, text) => {
  expect(formatOutputBytes(count)).toBe(text);
});

test('bytes are counted as UTF-8, half a character as its replacement', () => {
  expect(utf8ByteLength('aé€😀')).toBe(1 + 2 + 3 + 4);
  // A lone surrogate is one UTF-16 unit plus two, the three bytes of U+FFFD.
  expect(utf8ByteLength('\ud83d')).toBe(3);
});
