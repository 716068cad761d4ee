import { beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectCopied } from '../../components/ui/test-copy';
import { loadMarkdown, MarkdownView } from '../markdown-view';
import '../../styles/app.css';

beforeAll(loadMarkdown);

test.each([
  ['Speed $A_i$ and phase\n\n$$\nh(t) = \\sum_i x\n$$\n\nend', 'Speed $A_i$ and phase\n\n$$h(t) = \\sum_i x$$\n\nend'],
  ['$$x^2$$', '$$x^2$$'],
])('formulas in %j are copied as they were written', async (text, copied) => {
  const { container } = await render(
    <>
      <MarkdownView text={text} />
      <textarea />
    </>,
  );
  const view = container.querySelector('.markdown-content') as HTMLElement;
  const drawn = view.innerHTML;
  await expectCopied(view, page.getByRole('textbox'), copied);
  expect(view.innerHTML).toBe(drawn);
});
