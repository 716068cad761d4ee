import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FileLinkContext, type FileLinkOpeners } from '../../store/file-link';
import { ExternalImagesContext, MarkdownImage } from '../images/markdown-image';
import { ExternalLink } from './external-link';
import { FileReferenceLink } from './file-reference-link';
import { FootnoteLink } from './footnote-link';
import { truncateUrl } from './link-tooltip';
import '../../styles/app.css';

test.each([
  ['https://example.com/a', true],
  ['HTTP://example.com', true],
  ['../notes.md', false],
  ['/etc/hosts', false],
  ['#part', false],
  ['https:notes.md', false], // a browser takes this for a relative address
  ['mailto:ada@example.com', false],
  [undefined, false],
])('a link to %s can be followed: %s', async (href, isLink) => {
  await render(
    <ExternalLink href={href} label="there">
      there
    </ExternalLink>,
  );
  await expect.element(page.getByText('there')).toBeVisible();
  const link = document.querySelector('a');
  expect(link?.getAttribute('href')).toBe(isLink ? href : undefined);
  if (isLink) expect(link).toMatchObject({ target: '_blank', rel: 'noopener noreferrer' });
});

test('tells the address where the text does not', async () => {
  const url = `https://example.com/${'a'.repeat(100)}/the-end-of-it.html`;
  await render(
    <p>
      <ExternalLink href={url} label="page">
        page
      </ExternalLink>{' '}
      <ExternalLink href="https://example.com" label="https://example.com">
        https://example.com
      </ExternalLink>
    </p>,
  );
  await page.getByText('https://example.com').hover();
  await new Promise((resolve) => setTimeout(resolve, 1100));
  expect(document.querySelector('[role=tooltip]')).toBeNull();
  await page.getByText('page').hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(truncateUrl(url));
  expect(truncateUrl(url)).toBe(`${url.slice(0, 64)}…${url.slice(-35)}`);
  await userEvent.hover(document.body);
});

test.each([
  ['https://github.com.', 'a', '.evil.example/b'],
  ['https://github.com%2F', 'a', '@evil.example/b'],
  ['https:///github.com.', 'a', '.evil.example/b'],
])('a long address keeps the end of its site: %s…%s', (start, letter, end) => {
  const shown = truncateUrl(`${start}${letter.repeat(100)}${end}${'c'.repeat(100)}`);
  expect(shown).toContain('evil.example…ccc');
  expect(shown.length).toBeLessThanOrEqual(100);
});

test('leads to the footnote of its own text, and back', async () => {
  const text = (
    <div className="markdown-content">
      <FootnoteLink id="call" href="#note">
        1
      </FootnoteLink>
      <ol>
        <li id="note">
          At the harbour. <FootnoteLink href="#call">back</FootnoteLink>
        </li>
      </ol>
    </div>
  );
  const { container } = await render([text, text].map((one, index) => <div key={String(index)}>{one}</div>));
  const [, call] = container.querySelectorAll<HTMLElement>('#call');
  const [, note] = container.querySelectorAll('#note');
  call?.click();
  expect(document.activeElement).toBe(note);
  await userEvent.keyboard('{Tab}{Enter}');
  expect(document.activeElement).toBe(call);
});

const opened = vi.fn();
const openers: FileLinkOpeners = {
  openFile: (...what) => opened('here', ...what),
  openFileOnDevice: opened,
  openMemoryNote: opened,
  openReference: opened,
  openBlob: opened,
  resolveDeviceSlug: (slug) => (slug === 'attic' ? { kind: 'server', deviceId: 'd1' } : null),
};

test.each([
  { spec: '/src/tides.ts', label: 'tides.ts', opens: ['here', '/src/tides.ts'] },
  { spec: 'attic:/var/log/', label: 'log/', opens: ['d1', '/var/log/', 'directory'] },
  { spec: 'attic:/etc/hosts', label: 'hosts', opens: ['d1', '/etc/hosts', 'file'] },
  { spec: String.raw`C:\Users\Ada\a.txt`, label: 'a.txt', opens: ['here', String.raw`C:\Users\Ada\a.txt`] },
  { spec: '/', label: '/', opens: ['here', '/'] },
  { spec: 'src/tides.ts', label: 'tides.ts', opens: ['here', 'src/tides.ts'] },
  { spec: 'cellar:/etc/hosts', label: 'hosts', opens: null },
])('a reference to $spec shows $label and opens $opens', async ({ spec, label, opens }) => {
  opened.mockClear();
  const { container, rerender } = await render(
    <FileLinkContext value={openers}>
      <FileReferenceLink spec={spec} />
    </FileLinkContext>,
  );
  expect(container.textContent).toBe(label);
  expect(container.querySelector('button') !== null).toBe(opens !== null);
  container.querySelector('button')?.click();
  expect(opened.mock.calls).toEqual(opens ? [opens] : []);

  await rerender(<FileReferenceLink spec={spec} />);
  expect(container.innerHTML).toBe(label);
});

test('loads images of other sites only where that is allowed, and over https', async () => {
  const images = (
    <>
      <MarkdownImage src="https://localhost:1/gone.png" alt="far" />
      <MarkdownImage src="http://localhost:1/gone.png" alt="" />
    </>
  );
  const { container, rerender } = await render(images);
  expect(container.textContent).toBe('farimage');
  expect(container.querySelector('img')).toBeNull();

  await rerender(<ExternalImagesContext value={true}>{images}</ExternalImagesContext>);
  expect(container.querySelectorAll('button > img')).toHaveLength(1);
  await expect.poll(() => container.textContent).toBe('farimage'); // the description, since the image can't be loaded

  await rerender(
    <ExternalImagesContext value={true}>
      <ExternalLink href="https://localhost:1" label="">
        <MarkdownImage src="https://localhost:1/badge.png" alt="passing" />
      </ExternalLink>
    </ExternalImagesContext>,
  );
  expect(container.querySelectorAll('a > span > img')).toHaveLength(1); // no button: a click follows the link
});
