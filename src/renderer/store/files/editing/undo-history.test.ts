import { applyChanges } from '@vorn/client-core/text/text-changes';
import { expect, test, vi } from 'vitest';
import { heldMemory } from '../../../../../tests/held-memory';
import { UndoHistory } from './undo-history';

test('of a long text, only what was taken out stays in memory', () => {
  vi.useFakeTimers();
  const LINE = 'a line of a long text\n';
  const history = new UndoHistory();
  const letters = new TextEncoder().encode(LINE.repeat(10_000));
  const textWithout = (lines: number) => new TextDecoder().decode(letters.subarray(lines * LINE.length));
  const held = heldMemory(() => {
    for (let line = 0; line < 200; line++) {
      history.record([{ from: 0, to: LINE.length, text: '' }], textWithout(line), null);
      vi.advanceTimersByTime(1000); // each is a step of its own
    }
  });
  expect(held).toBeLessThan(10_000_000); // all texts take 44 MB
  const text = textWithout(200);
  expect(applyChanges(text, history.undo(text)?.changes ?? [])).toBe(textWithout(199));
  vi.useRealTimers();
});
