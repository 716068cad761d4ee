import { expect, test } from 'vitest';
import { type OutputChannel, OutputRing } from './command-output';

const MOST_KEPT = 128 * 1024;

test('the end of what a command writes is kept, and costs little when it comes line by line', () => {
  const ring = new OutputRing();
  const lines = Array.from({ length: 50_000 }, (_, number) => `line ${number}\n`);
  for (const line of lines) ring.add('stdout', line, line.length);
  const whole = lines.join('');
  expect(ring.toRecord()).toEqual({
    segments: [{ channel: 'stdout', text: whole.slice(-MOST_KEPT) }],
    stdout_total_bytes: whole.length,
    stderr_total_bytes: 0,
    truncated: true,
  });
});

test('it also costs little when both streams take turns', () => {
  const ring = new OutputRing();
  const turns: [OutputChannel, string][] = [
    ['stdout', '.'],
    ['stderr', '😀'],
  ];
  for (let turn = 0; turn < 800_000; turn++) for (const [channel, text] of turns) ring.add(channel, text, 1);
  const { segments } = ring.toRecord();
  expect(segments.map(({ text }) => text).join('')).toBe(
    '.😀'
      .repeat(MOST_KEPT)
      .slice(-MOST_KEPT)
      .replace(/^\ude00/, ''),
  );
});
