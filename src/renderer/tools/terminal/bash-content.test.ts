/*
 * Checks what a terminal view gets from a shell call: the note on missing output, the order in
 * which sources for the body are tried, and the nulls while the call runs.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { expect, test } from 'vitest';
import { bashContent, completenessMarker } from './bash-content';

/**
 * The null for stderr counts as zero, so the total is that of stdout alone.
 */
const totals = (stdoutTotalBytes: number | null) => ({
  stdoutTotalBytes,
  stderrTotalBytes: null,
  stdoutRetainedBytes: null,
});

// 999,999 / 1024 is about 976.6, hence 977 KB. Without a total, the brackets are left out.
test.each([
  ['complete', 5, null],
  ['tail', 999_999, '… earlier output discarded (977 KB total)'],
  ['tail', null, '… earlier output discarded'],
  ['best_effort', 5, '… output may be incomplete'],
  ['best_effort_capped', 5, '… output incomplete — capture limit reached'],
] as const)('%s output of %s bytes is marked "%s"', (completeness, bytes, marker) =>
  expect(completenessMarker({ completeness, ...totals(bytes) })).toBe(marker),
);

/**
 * The cast allows a call with only the fields that matter here.
 */
const bash = (call: Partial<ToolCallInfo>) =>
  bashContent({ args: { command: 'make' }, status: 'completed', result: null, ...call } as ToolCallInfo);

test('a command shows its output once it has ended', () => {
  const resultMetadata = {
    type: 'bash' as const,
    exitCode: 2,
    outputTruncated: true,
    durationMs: 5,
    stdout: 'built',
    stderr: 'late',
    stdoutTotalBytes: 20_480,
    stderrTotalBytes: 0,
  };
  const ended = { result: 'text for the agent', resultMetadata };
  // The status decides: output that is already there stays hidden while the call runs.
  expect(bash({ ...ended, status: 'running' })).toMatchObject({ command: 'make', body: null, exitCode: null });
  // The recorded streams win over `result`, and are joined by a line break.
  expect(bash(ended)).toMatchObject({
    body: 'built\nlate',
    marker: '… earlier output discarded (20 KB total)',
    exitCode: 2,
  });
});

test('without a record of its output, a command shows its result, be it empty, or else what it streamed', () => {
  // An empty result is still a result. A fallback on falsy values would show the chunk instead.
  expect(bash({ result: '', outputChunks: ['a'] }).body).toBe('');
  expect(bash({ outputChunks: ['a', 'b'] }).body).toBe('ab');
  expect(bash({})).toMatchObject({ body: null, record: null, marker: null });
});
