/*
 * Checks the words on a subagent's card: what it does while running, how it ended, and how
 * durations are written. Small makers build chat messages with just the fields that matter, and
 * each row of a table pairs the expected text with its input. No component is rendered.
 */
import type { ChatMessage, ChatMessageKind } from '@vorn/client-core/feed/chat-message';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { describe, expect, test } from 'vitest';
import { compactDuration, formatSeconds } from './compact-duration';
import { sampleSubagent } from './sample-work';
import { activityFor, finishedStatus } from './subagent-cards';

/**
 * The id is made from `seq`, so two messages of one case need different numbers, or the later
 * would replace the earlier in the map.
 */
const message = (seq: number | null, kind: ChatMessageKind, content = '') =>
  ({ id: String(seq), kind, content, seq, timestamp: new Date(0), threadId: '' }) satisfies ChatMessage;
/**
 * A null `seq` stands for words still being streamed.
 */
const says = (content: string, seq: number | null = 1) => message(seq, { type: 'agent' }, content);
/**
 * The cast lets a case leave out fields of a call that the wording doesn't use.
 */
const calls = (seq: number, agentMessage: string | null, ...toolCalls: Partial<ToolCallInfo>[]) =>
  message(seq, { type: 'tool', agentMessage, toolCalls: toolCalls as ToolCallInfo[] });
const running = (name: string, args: ToolCallInfo['args'] = {}) => ({ name, args, status: 'running' }) as const;

// Each row has the expected text first and then the messages. Streamed words beat a call numbered
// 7, so a null `seq` must sort last. A tool named 'constructor' must give 'Working', which a plain
// object used as a lookup table would not, as it inherits that key.
describe('a running subagent', () => {
  test.each<[activity: string, ...ChatMessage[]]>([
    ['Thinking', message(1, { type: 'user' }, 'Count the seats')],
    ['Counting', says('Counting\nfrom the bow'), message(2, { type: 'error' }, 'lost')],
    ['Counting', says('\n\nCounting  \r\nfrom the bow')],
    [`${'a'.repeat(72)}…`, says('a'.repeat(73))],
    ['a streamed word', says('a streamed word', null), calls(7, null, running('bash'))],
    ['Looking around', says('earlier'), calls(2, 'Looking around', running('bash'))],
    ['Thinking', says('earlier'), calls(2, null, { ...running('bash'), status: 'completed' })],
    ['Reading refunds.md', calls(1, ' ', running('read_file', { path: '/srv/rules/refunds.md/' }))],
    ['Exploring /', calls(1, null, running('list_files', { path: '/' }))],
    ['Searching expires', calls(1, null, running('grep', { pattern: 'expires' }))],
    [`Running ${'b'.repeat(40)}…`, calls(1, null, running('bash', { command: 'b'.repeat(41) }))],
    ['Working', calls(1, null, running('constructor', { path: 7 }))],
  ])('tells "%s"', (activity, ...messages) => {
    expect(activityFor(new Map(messages.map((one) => [one.id, one])))).toBe(activity);
  });
});

// 59.6 seconds round up to a full minute. A missing end, an unreadable one ('soon') and one equal
// to the start all leave the duration out, and a status without a word of its own reads as
// completed.
test.each([
  ['Completed in 1m 00s', { createdAt: '2026-05-21T09:00:00Z', completedAt: '2026-05-21T09:00:59.6Z' }],
  ['Failed', { status: 'failed', completedAt: null }],
  ['Stopped', { status: 'cancelled', completedAt: 'soon' }],
  ['Waiting', { status: 'suspended', completedAt: null }],
  ['Completed', { status: 'unknown', createdAt: '2026-05-21T09:00:00Z', completedAt: '2026-05-21T09:00:00Z' }],
] as const)('a subagent that is not at work: %s', (text, fields) => {
  expect(finishedStatus(sampleSubagent('Count the seats', fields))).toBe(text);
});

// Milliseconds are rounded to whole seconds before they are split into units, so 59,500 gives '1m
// 00s' and never '60s'. A negative duration counts as zero. `formatSeconds` takes seconds, and its
// hours go on past a day: 360,000 is '100h 00m'.
test('durations have two units at most', () => {
  expect([-5, 499, 59_499, 59_500, 3_599_499, 3_599_500].map(compactDuration)).toEqual([
    '0s',
    '0s',
    '59s',
    '1m 00s',
    '59m 59s',
    '1h 00m',
  ]);
  expect([187, 7500, 360_000].map(formatSeconds)).toEqual(['3m 07s', '2h 05m', '100h 00m']);
});
