import { expect, test } from 'vitest';
import { OutputRing } from './output-ring';

test('the end of what a command writes is kept, and costs little when it comes line by line', () => {
  const ring = new OutputRing();
  const lines = Array.from({ length: 50_000 }, (_, number) => `line ${number}\n`);
  for (const line of lines) ring.add('stdout', line, line.length);
  const whole = lines.join('');
  expect(ring.toRecord()).toEqual({
    segments: [{ channel: 'stdout', text: whole.slice(-128 * 1024) }],
    stdout_total_bytes: whole.length,
    stderr_total_bytes: 0,
    truncated: true,
  });
});
