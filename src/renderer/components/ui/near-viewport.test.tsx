import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useNearViewport } from './near-viewport';

function Watched() {
  const [watched, isNear] = useNearViewport();
  return <i ref={watched}>{isNear && 'near'}</i>;
}

test('the page keeps nothing that was watched, not even the first', async () => {
  const { container, rerender } = await render(<Watched key="first" />);
  await vi.waitFor(() => expect(container.textContent).toBe('near'));
  const first = new WeakRef(container.querySelector('i') as Element);
  for (const key of ['second', 'third', 'fourth']) await rerender(<Watched key={key} />);
  await vi.waitFor(async () => {
    await cdp().send('HeapProfiler.collectGarbage');
    expect(first.deref() === undefined).toBe(true);
  }, 8000);
});
