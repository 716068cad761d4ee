/*
 * Pins down how tool calls are classified, worded and counted, mostly as tables with a call and
 * its expected outcome in each row. The calls come from sampleCall or are bare name and argument
 * pairs, so nothing is rendered. The card helper joins a descriptor's answers into one string,
 * which lets a row check wording and body together.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { expect, test } from 'vitest';
import { importantRenderer } from './cards/important-renderers';
import { describe, describeCall } from './describe-tool';
import { IMPORTANT_TOOL_DESCRIPTORS } from './important-tools';
import { editLocStats, writeLocStats } from './line-stats';
import { cardMergePolicy } from './own-rows';
import { deviceFileTarget } from './rows/path-pill';
import { sampleCall } from './sample-tool-scope';

const running = { status: 'running', result: null, outcome: null } as const;
/**
 * The cast to never lets this object stand wherever result metadata is expected, so the compiler
 * does not check its fields.
 */
const exited = (exitCode: number) =>
  ({ type: 'bash', exitCode, outputTruncated: false, durationMs: 1, stdout: '', stderr: '' }) as never;
const asked = (...texts: string[]) => ({ questions: texts.map((question) => ({ question })) });

/** "category | header | detail", with a "+" if the card has a body. */
function card(call: ToolCallInfo) {
  const descriptor = describe(call.name);
  // Only important descriptors have headerText and hasContent, so the other tiers are represented
  // by their name alone, as in the read_file row.
  if (descriptor.tier !== 'important') return descriptor.tier;
  // A null detail becomes an empty string when joined, so these rows cannot tell a missing detail
  // from an empty one.
  const words = [
    descriptor.category(call.status !== 'completed'),
    descriptor.headerText(call),
    descriptor.detail(call),
  ];
  return `${words.join(' | ')}${descriptor.hasContent(call) ? ' +' : ''}`;
}

// A question of 80 characters stays whole, while one of 81 is cut to 77 plus three dots, which is
// 80 again. The header counts entries even if they are not questions, so null and 3 make two.
test.each<[string, ToolCallInfo['args'], Partial<ToolCallInfo>, string]>([
  ['bash', { command: 'ls' }, {}, 'Ran command | ls | ls +'],
  ['bash', { command: 'true' }, { result: '' }, 'Ran command | true | true'],
  ['bash', { command: 'false' }, { result: '', resultMetadata: exited(1) }, 'Ran command | false | false'],
  ['execute_command', {}, running, 'Running command |  |  +'],
  ['spawn_job', { args: { command: 'ls' } }, {}, 'Ran command in background | ls | ls'],
  ['edit_file', { path: '', file_path: 'a/b', old_string: '', new_string: '' }, running, 'Editing file | a/b |  +'],
  ['edit_file', { path: 'a' }, { isError: true }, 'Edited file | a | a +'],
  ['write_file', { path: 'a', content: '' }, {}, 'Wrote file | a | a'],
  ['write_file', { path: 'a', content: { b: 1 } }, {}, 'Wrote file | a | a'],
  ['write_file', { path: 'a', content: 'b' }, {}, 'Wrote file | a | a +'],
  ['ask_user', {}, {}, 'Asked question | Asked a question |  +'],
  ['ask_user', asked('x'.repeat(80)), running, `Asking question | Asking 1 user question | ${'x'.repeat(80)} +`],
  ['ask_user', asked('x'.repeat(81), 'y'), {}, `Asked question | Asked 2 user questions | ${'x'.repeat(77)}... +`],
  ['ask_user', { questions: [null, 3] }, {}, 'Asked question | Asked 2 user questions |  +'],
  ['read_file', {}, {}, 'minor'],
])('the card of %s %j %j reads "%s"', (name, args, rest, expected) =>
  expect(card(sampleCall(name, args, rest))).toBe(expected),
);

// A descriptor added without a renderer fails here, with the tool's name as the message. A
// renderer without a descriptor goes unnoticed.
test('each tool with a card has something to fill it', () => {
  for (const name of IMPORTANT_TOOL_DESCRIPTORS.keys()) expect(importantRenderer(name), name).not.toBeNull();
});

// Lines common to both texts do not count: from a, b to a, c, d there are two additions and one
// deletion. The counts are multiplied by the number of replacements, with 0 taken as 1. Without a
// new text there is no result.
test.each([
  [{ old_string: 'a\nb', new_string: 'a\nc\nd' }, 1, { additions: 2, deletions: 1 }],
  [{ old_string: 'a', new_string: 'b' }, 3, { additions: 3, deletions: 3 }],
  [{ old_string: 'a', new_string: 'b' }, 0, { additions: 1, deletions: 1 }],
  [{ old_string: '', new_string: '' }, 1, { additions: 0, deletions: 0 }],
  [{ old_string: 'a' }, 1, null],
])('an edit %j in %s places changes %j', (args, replacements, expected) => {
  const resultMetadata = { type: 'edit_file', startLine: 1, path: 'a', replacements } as const;
  expect(editLocStats(sampleCall('edit_file', args, { resultMetadata }))).toEqual(expected);
});

// A final line break ends a line and does not begin another, so "a\n" counts as one line.
test.each([
  ['', 0],
  ['a', 1],
  ['a\n', 1],
  ['a\nb', 2],
])('writing %j adds %s lines', (content, additions) =>
  expect(writeLocStats(sampleCall('write_file', { content }))).toEqual({ additions, deletions: null }),
);

// The path can change the tier that the name alone would give: a memory path makes both reading
// and writing a memory call, whereas a threads path leaves writing important.
test.each([
  ['read_file', { path: 'memory://a' }, 'memory'],
  ['read_file', { path: 'threads://projects/a' }, 'minor'],
  ['write_file', { path: 'threads://projects/a' }, 'important'],
  ['write_file', { path: 'memory://a' }, 'memory'],
  ['write_file', { path: 'a' }, 'important'],
])('%s %j is %s', (name, args, tier) => expect(describeCall({ name, args }).tier).toBe(tier));

// An empty path gives no target here, even when file_path is filled. Which arguments count depends
// on the tool, so destination works for copy_blob but not for list_files.
test.each([
  ['read_file', { path: 'a' }, { path: 'a', kind: 'file' }],
  ['read_file', { path: '', file_path: 'a' }, null],
  ['grep', { directory: 'a' }, { path: 'a', kind: 'directory' }],
  ['copy_blob', { destination: 'a' }, { path: 'a', kind: 'file' }],
  ['list_files', { destination: 'a' }, null],
  ['bash', { path: 'a' }, null],
])('%s %j works on %j', (name, args, target) => expect(deviceFileTarget({ name, args })).toEqual(target));

test.each([
  ['bash', true, false],
  ['edit_file', true, true],
  ['spawn_job', false, false],
  ['read_file', false, false],
])('%s ends a run of calls: %s with cards, %s with terminals as lines', (name, withCards, compact) => {
  const call = sampleCall(name, {});
  // False stands for terminals as cards and true for terminals as lines, in the order of the two
  // expected columns. Only bash differs between them.
  expect([false, true].map((mode) => cardMergePolicy(mode).breaksMerge(call))).toEqual([withCards, compact]);
});
