/*
 * Checks how a call that started a job is turned into the call that the job carries out. The table
 * runs through the states of the spawning call, its job and the streamed output, for plain
 * `spawn_job` calls and for bash commands that became jobs. A last test makes sure that unrelated
 * calls pass through.
 */
import type { VJob } from '@vorn/gateway-api/jobs';
import { expect, test } from 'vitest';
import type { ToolCallInfo } from '../feed/tool-call-info';
import { synthesizeInnerToolCall } from './job-backed-calls';

const call = (more: Partial<ToolCallInfo>): ToolCallInfo => ({
  name: 'spawn_job',
  toolUseId: 'use',
  args: { tool: 'bash', args: { command: 'make' } },
  status: 'completed',
  result: 'Started.',
  isError: false,
  outcome: 'success',
  target: null,
  modelId: null,
  dispatchedAt: null,
  completedAt: null,
  ...more,
});
/**
 * The chunks are what the command wrote before it became a job. They join to "ab", which shows
 * only while the job has neither streamed nor recorded anything.
 */
const bash = (more: Partial<ToolCallInfo> = {}) =>
  call({
    name: 'bash',
    args: {},
    resultMetadata: { type: 'spawn_job', handle: 'job' },
    outputChunks: ['a', 'b'],
    ...more,
  });
const job = (status: VJob['status'], inner: Partial<VJob['inner']> = {}) =>
  ({ status, inner: { result: null, isError: false, target: null, ...inner }, outputRecord: null }) as VJob;

// The columns are name, spawning call, job, streamed output and expected fields. Without a job, a
// completed spawn with outcome "success" still counts as running, while one with "error" is
// settled. For the failed bash job, the recorded "abcd" wins over the streamed "abc".
test.each<[string, ToolCallInfo, VJob | undefined, string, Partial<ToolCallInfo>]>([
  ['not begun', call({ status: 'pending', outcome: null }), undefined, '', { status: 'pending', outcome: null }],
  ['its job is not known yet', call({}), undefined, '', { name: 'bash', status: 'running', result: 'Started.' }],
  [
    'no job came of it',
    call({ outcome: 'error', isError: true }),
    undefined,
    '',
    { status: 'completed', outcome: 'error', isError: true },
  ],
  ['running', call({}), job('running'), 'Building', { status: 'running', result: 'Building', outcome: null }],
  ['cancelled', call({}), job('cancelled'), '', { status: 'completed', outcome: 'cancelled' }],
  ['ended in a way we do not know', call({}), job('unknown'), '', { status: 'completed', outcome: 'success' }],
  ['a command that just became a job', bash(), job('running'), '', { status: 'running', result: 'ab', promoted: true }],
  ['a command that ran on', bash(), job('running'), 'abc', { result: 'abc' }],
  [
    'a command whose job recorded more than the stream brought',
    bash(),
    job('failed', { result: 'abcd' }),
    'abc',
    { status: 'completed', result: 'abcd', isError: true, outcome: 'error' },
  ],
  ['a command for the background', bash({ args: { background: true } }), undefined, '', { promoted: false }],
])('%s', (_, spawn, its, output, expected) => {
  // Only the listed fields are compared. `isAsync` is expected in each case, since both ways of
  // building the call set it.
  expect(synthesizeInnerToolCall(spawn, its, output)).toMatchObject({ isAsync: true, ...expected });
});

test('other calls stay as they are', () => {
  // The first has no job metadata and another name than `spawn_job`; the second names no tool to
  // show.
  for (const other of [call({ name: 'bash' }), call({ args: {} })]) {
    expect(synthesizeInnerToolCall(other, job('running'), '')).toBe(other);
  }
});
