import { expect, test, vi } from 'vitest';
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

test('the button is no part of a text that is selected', async () => {
  const { container } = await render(<CodeBlock language="sh">npm start</CodeBlock>);
  getSelection()?.selectAllChildren(container);
  expect(getSelection()?.toString()).toBe('sh\nnpm start\n');
});
