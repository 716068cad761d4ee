import type { JobOutputOptions } from '@vorn/gateway-api/jobs';
import { expect, test } from 'vitest';
import { readInTurns } from './output-in-turns';

/** Reads a job that writes "€€€€" and ends; each turn is over after one frame, but for the last. */
async function read({ failure, signal }: { failure?: Error; signal?: AbortSignal } = {}) {
  const log: unknown[] = [];
  let turn = new AbortController();
  async function* stream(_: string, { offset = 0, signal, onNews }: JobOutputOptions) {
    log.push(offset);
    for (let at = offset; at < 12; at += 3) {
      onNews?.();
      yield { offset: at, text: '€' };
      if (failure) throw failure;
      if (at < 6) turn.abort();
      signal?.throwIfAborted();
    }
  }
  const takePlace = async () => {
    turn = new AbortController();
    return { over: turn.signal, stay: () => log.push('stays'), leave: () => log.push('leaves') };
  };
  try {
    for await (const { text } of readInTurns(stream, takePlace)('job', { signal })) log.push(text);
  } catch (error) {
    log.push(error);
  }
  return log;
}

test('goes on in the next turn at the byte where the last one was over', async () => {
  expect(await read()).toEqual([
    ...[0, 'stays', '€', 'leaves'],
    ...[3, 'stays', '€', 'leaves'],
    ...[6, 'stays', '€', '€', 'leaves'],
  ]);
});

test('passes on what fails, and the end that the reader wants, and keeps no place', async () => {
  const failure = new Error('lost');
  expect(await read({ failure })).toEqual([0, 'stays', '€', 'leaves', failure]);
  const signal = AbortSignal.abort(failure);
  expect(await read({ signal })).toEqual([0, 'stays', '€', 'leaves', failure]);
});
