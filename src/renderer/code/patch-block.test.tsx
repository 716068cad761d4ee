import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { PatchBlock } from './patch-block';
import '../styles/app.css';

test('each hunk has colours of its own, whatever the one above leaves open', async () => {
  const patch =
    '@@ -1,2 +1,3 @@\n const a = 1;\n+const b = 2;\n /* And then\n@@ -40 +41 @@\n-const c = 3;\n+const d = 4;\n';
  const { container } = await render(<PatchBlock name="a.ts" patch={patch} />);
  expect(container.querySelector('.diff-gap')?.textContent).toBe('37 unmodified lines');
  const colors = () =>
    [...container.querySelectorAll('ins')].map((line) => line.querySelector('span[style]')?.outerHTML);
  await vi.waitFor(() => expect(colors()).toEqual([expect.stringContaining('const'), colors()[0]]));
});

test('the number of a line of 100 000 characters stands beside its beginning', async () => {
  const patch = `@@ -1 +1 @@\n-a\n+${'b'.repeat(100_000)}\n`;
  const { container } = await render(<PatchBlock name="a.js" patch={patch} />);
  const [short, long] = [...container.querySelectorAll('[data-number]')].map((number) =>
    number.getBoundingClientRect(),
  );
  expect([long?.left, long?.width]).toEqual([short?.left, short?.width]);
});

test('a merge is shown as it stands', async () => {
  const patch = 'diff --cc a.ts\n@@@ -1,1 -1,1 +1,1 @@@\n- a\n -b\n++c';
  const { container } = await render(<PatchBlock name="a.ts" patch={patch} />);
  expect(container.textContent?.trim()).toBe(patch);
});
