import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import type { ToolTarget } from '@vorn/gateway-api/tool-call';
import { expect, test } from 'vitest';
import { createToolDevicesSelector, toolDevicesIn } from './tool-devices';

const on = (device_id: string): ToolTarget => ({ type: 'single', device_id }) as ToolTarget;
const transfer = { type: 'transfer', source_device_id: 'a', destination_device_id: 'b' } as ToolTarget;

const row = (id: string, seq: number | null, targets?: (ToolTarget | null)[], content = '') =>
  ({
    id,
    seq,
    content,
    kind: targets ? { type: 'tool', toolCalls: targets.map((target) => ({ target })) } : { type: 'agent' },
  }) as ChatMessage;
const transcript = (...rows: ChatMessage[]) => new Map(rows.map((message) => [message.id, message]));

test.each([
  { rows: [], joined: {}, latest: [] },
  { rows: [row('1', 1, [{ type: 'gateway' }, null])], joined: {}, latest: [] },
  {
    rows: [row('1', 1, [on('c')]), row('2', 2, [transfer]), row('3', 3, [on('c')]), row('4', 4, [null])],
    joined: { c: 1, a: 2, b: 2 },
    latest: ['c'],
  },
  // Rows that are still being streamed count as the newest.
  {
    rows: [row('1', null, [on('a'), on('b')]), row('2', 7, [on('b')])],
    joined: { a: Number.MAX_SAFE_INTEGER, b: 7 },
    latest: ['a', 'b'],
  },
])('devices join with their first call, and the latest calls tell where the agent is: $latest', (sample) => {
  const { joinSeqs, latest } = toolDevicesIn(transcript(...sample.rows));
  expect(Object.fromEntries(joinSeqs)).toEqual(sample.joined);
  expect([...latest]).toEqual(sample.latest);
});

test('the selector follows calls, and not the words and results in between', () => {
  const select = createToolDevicesSelector();
  const first = select(transcript(row('1', 1, [on('a')]), row('2', null)));
  expect([...first.latest]).toEqual(['a']);
  expect(select(transcript(row('1', 1, [on('a')], 'done'), row('2', null, undefined, 'more words')))).toBe(first);
  expect([...select(transcript(row('1', 1, [on('b')]), row('2', null))).latest]).toEqual(['b']);
  expect(select(undefined).latest.size).toBe(0);
});
