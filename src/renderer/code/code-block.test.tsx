import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CodeBlock } from './code-block';
import '../styles/app.css';

test('a block says that it was copied only after the clipboard took it', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText');
  const { getByRole } = await render(<CodeBlock>npm test</CodeBlock>);

  const taken = Promise.withResolvers<void>();
  write.mockReturnValueOnce(taken.promise);
  await getByRole('button', { name: 'Copy' }).click();
  expect(write).toHaveBeenCalledWith('npm test');
  await expect.element(getByRole('button')).toHaveAccessibleName('Copy');
  taken.resolve();
  await expect.element(getByRole('button')).toHaveAccessibleName('Copied');

  write.mockRejectedValueOnce(new DOMException('Not allowed', 'NotAllowedError'));
  await getByRole('button').click();
  await expect.element(getByRole('button')).toHaveAccessibleName('Copy failed');
  await expect.element(getByRole('button')).toHaveAccessibleName('Copy');
});

test('only the code is part of a text that is selected: a terminal would run the name of its language', async () => {
  const { container } = await render(<CodeBlock language="sh">npm start</CodeBlock>);
  getSelection()?.selectAllChildren(container);
  expect(getSelection()?.toString()).toBe('npm start\n');
});

test('the first line ends before the button that lies over its end', async () => {
  const { container, getByRole } = await render(<CodeBlock>{'a '.repeat(200)}</CodeBlock>);
  const text = new Range();
  text.selectNodeContents(container.querySelector('span') as Element);
  const pieces = [...text.getClientRects()];
  const endOf = (line: number) =>
    Math.max(
      ...pieces.filter(({ top }) => Math.round((top - (pieces[0]?.top ?? 0)) / 18) === line).map((it) => it.right),
    );
  const { left } = getByRole('button').element().getBoundingClientRect();
  expect(endOf(0)).toBeLessThan(left);
  expect(endOf(1)).toBeGreaterThan(left);
});

test('code fades where more follows, and shows its focus all around', async () => {
  const { container } = await render(<CodeBlock language="sh">{'npm test\n'.repeat(40)}</CodeBlock>);
  const scroller = container.querySelector('.overflow-auto') as HTMLElement;
  const fades = () =>
    ['t', 'b'].map((edge) => Number(getComputedStyle(scroller).getPropertyValue(`--scroll-mask-ramp-${edge}`)));
  await expect.poll(fades).toEqual([0, 1]);
  scroller.scrollTop = scroller.scrollHeight;
  await expect.poll(fades).toEqual([1, 0]);

  await userEvent.keyboard('{Tab}{Tab}'); // past the button
  expect(document.activeElement).toBe(scroller);
  expect(getComputedStyle(container.firstElementChild as Element).outlineStyle).toBe('solid');
});
