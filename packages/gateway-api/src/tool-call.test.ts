/*
 * Checks how the record of a tool call is read, and how tolerant that reading is at each level.
 * The first two tests take the result's metadata alone: its members are renamed, missing ones
 * filled in, and some bad ones dropped, while others make the metadata unreadable. The last test
 * puts metadata inside a whole call, where the unreadable sort is left out and the call still
 * stands. A target that can't be read refuses the call instead.
 */
import { expect, test } from 'vitest';
import { ToolCallViewSchema } from './tool-call';
import { ToolResultMetadataSchema } from './tool-result-metadata';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';
/**
 * Blobs and matches keep their wire names when read, so the same object serves as input and as
 * expected output.
 */
const blob = { blob_id: ID, name: 'a.png', mime_type: 'image/png', byte_size: 10 };
const match = { slug: 's', display_name: 'S', description: '', connected: true, source: 'catalog', auth_mode: 'oauth' };

// Each row pairs a wire value with its reading, and undefined stands for a refusal. Bad members
// differ in what they cost: an image of 7, a citation with only a kind and a numeric `read_token`
// each become null, but an unknown `source` in a single match refuses the whole metadata.
test.each([
  [
    { type: 'edit_file', start_line: 3, replacements: 1, path: '/a' },
    { type: 'edit_file', startLine: 3, replacements: 1, path: '/a' },
  ],
  [
    { type: 'ask_user', answers: ['yes'] },
    { type: 'ask_user', answers: ['yes'] },
  ],
  [
    { type: 'spawn_agent', child_task_id: ID, agent_name: 'Scout' },
    { type: 'spawn_agent', childThreadId: ID, agentName: 'Scout' },
  ],
  [
    { type: 'bash', exit_code: 0, output_truncated: false, duration_ms: 9 },
    {
      type: 'bash',
      exitCode: 0,
      outputTruncated: false,
      durationMs: 9,
      stdout: null,
      stderr: null,
      stdoutTotalBytes: null,
      stderrTotalBytes: null,
    },
  ],
  [
    { type: 'web_search', query: 'q', results: [{ title: 't', url: 'u', image: 7 }] },
    { type: 'web_search', query: 'q', results: [{ title: 't', url: 'u', highlights: [], image: null }] },
  ],
  [
    { type: 'mcp_structured', tool: 't', structured: { a: [1] }, citation: { kind: 'linear' } },
    { type: 'mcp_structured', tool: 't', structured: { a: [1] }, citation: null },
  ],
  [
    { type: 'thread_vfs', task_id: ID },
    { type: 'thread_vfs', threadId: ID, projectId: null },
  ],
  [
    { type: 'open', target: { kind: 'file', path: '/a' } },
    { type: 'open', target: { surface: 'file', deviceId: null, path: '/a' } },
  ],
  [
    { type: 'open', target: { kind: 'blob', blob_id: ID, name: 'n', mime_type: 'm' } },
    { type: 'open', target: { surface: 'blob', blobId: ID, name: 'n', mimeType: 'm' } },
  ],
  [
    { type: 'open', target: { kind: 'memory_note', path: 'n.md' } },
    { type: 'open', target: { surface: 'memoryNote', path: 'n.md' } },
  ],
  [{ type: 'string', text: 'dropped' }, { type: 'string' }],
  [
    { type: 'file_read', device_id: ID, path: '/a', read_token: 5 },
    { type: 'file_read', deviceId: ID, path: '/a', readToken: null },
  ],
  [
    { type: 'image', path: '/a', blob },
    { type: 'image', path: '/a', blob },
  ],
  [
    { type: 'blob', blobs: [blob] },
    { type: 'blob', blobs: [blob] },
  ],
  [
    { type: 'spawn_job', handle: 'job-1' },
    { type: 'spawn_job', handle: 'job-1' },
  ],
  [
    { type: 'schedule_job', automation_id: ID },
    { type: 'schedule_job', automationId: ID },
  ],
  [
    { type: 'find_integration', query: 'q', matches: [match] },
    { type: 'find_integration', query: 'q', matches: [match] },
  ],
  [{ type: 'find_integration', query: 'q', matches: [{ ...match, source: 'elsewhere' }] }, undefined],
  [{ type: 'from_a_newer_gateway' }, undefined],
])('%j', (wire, expected) => {
  // `data` is undefined when parsing fails, which lets accepted and refused rows share one
  // assertion.
  expect(ToolResultMetadataSchema.safeParse(wire).data).toEqual(expected);
});

// The rows go down the order of preference. An empty snippet counts as none, so the second row
// falls through to `h1`, and a text of 500 characters is cut to 300. With nothing to draw on, the
// snippet is an empty string, not null.
test.each([
  { name: 'its own snippet', page: { snippet: 's', highlights: ['h'], text: 't' }, snippet: 's' },
  { name: 'the first highlight', page: { snippet: '', highlights: ['h1', 'h2'], text: 't' }, snippet: 'h1' },
  { name: 'the text', page: { highlights: [], text: 'x'.repeat(500) }, snippet: 'x'.repeat(300) },
  { name: 'nothing', page: {}, snippet: '' },
])('a fetched page is summed up by $name', ({ page, snippet }) => {
  const wire = { type: 'web_fetch', pages: [{ title: 't', url: 'u', ...page }] };
  // The highlights and the text must not appear in the result, since an extra member would fail
  // the comparison.
  expect(ToolResultMetadataSchema.parse(wire)).toEqual({
    type: 'web_fetch',
    pages: [{ title: 't', url: 'u', snippet, image: null, error: null }],
  });
});

test('metadata never costs a call its row, a target does', () => {
  const wire = { tool_name: 'bash', args: { command: 'ls' }, is_error: false };
  // Has no `resultMetadata`, so the comparisons with it also prove that unreadable metadata leaves
  // no value behind.
  const view = {
    toolName: 'bash',
    toolUseId: null,
    args: { command: 'ls' },
    target: null,
    result: null,
    isError: false,
  };
  expect(ToolCallViewSchema.parse(wire)).toEqual(view);
  expect(ToolCallViewSchema.parse({ ...wire, result_metadata: { type: 'from_a_newer_gateway' } })).toEqual(view);
  // The type is known here, but `stdout` alone doesn't make a bash result. This is dropped just
  // like the unknown type above.
  expect(ToolCallViewSchema.parse({ ...wire, result_metadata: { type: 'bash', stdout: 'x' } })).toEqual(view);
  // The counterpart: readable metadata is kept. Without this check, a schema that dropped all
  // metadata would pass.
  expect(ToolCallViewSchema.parse({ ...wire, result_metadata: { type: 'string' } }).resultMetadata?.type).toBe(
    'string',
  );
  // The same unknown type that was harmless in the metadata fails the whole call when it is the
  // target's.
  expect(ToolCallViewSchema.safeParse({ ...wire, target: { type: 'from_a_newer_gateway' } }).success).toBe(false);
});
