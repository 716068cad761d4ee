import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { InViewContext } from './in-view';
import { useStreamingText } from './use-streaming-text';

const show = (initialProps: { text: string; isDone?: boolean }, isInView = () => true) =>
  renderHook((props = initialProps) => useStreamingText(props.text, props.isDone ?? false), {
    initialProps,
    wrapper: ({ children }) => <InViewContext value={isInView}>{children}</InViewContext>,
  });

test('a text flows in as it grows, goes on after a rest, and stands whole once it is done', async () => {
  const { result, rerender } = await show({ text: 'It rains.' });
  expect(result.current).toBe('');
  await vi.waitFor(() => expect(result.current).toBe('It rains.'));
  const long = `It rains. ${'It pours. '.repeat(50)}`;
  await rerender({ text: long });
  expect(result.current.length).toBeLessThan(long.length);
  await rerender({ text: long, isDone: true });
  expect(result.current).toBe(long);
});

test('a text that is begun anew flows in anew', async () => {
  const { result, rerender } = await show({ text: 'The weather today' });
  await vi.waitFor(() => expect(result.current).toBe('The weather today'));
  await rerender({ text: '' });
  await vi.waitFor(() => expect(result.current).toBe(''));
  await rerender({ text: 'Once more, and in other words: it rains.' });
  expect(result.current).toBe('');
  await vi.waitFor(() => expect(result.current).toBe('Once more, and in other words: it rains.'));
});

test('a text that nobody sees is there at once, and no frame is asked for', async () => {
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  const { result, rerender } = await show({ text: 'It rains.' }, () => false);
  expect(result.current).toBe('It rains.');
  await rerender({ text: 'It rains. It pours.' });
  expect(result.current).toBe('It rains. It pours.');
  expect(frames).not.toHaveBeenCalled();
});
