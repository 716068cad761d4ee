import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { joinPdf, makePdf } from './pdf/test-pdf';
import { PdfViewer } from './pdf-viewer';
import '../../styles/app.css';

const A4 = { width: 595, height: 842 };

/** Shows a document in a pane in which A4 pages have their own size. */
async function open(sizes: readonly { width: number; height: number }[]) {
  const blob = makePdf(sizes.map((size, index) => ({ ...size, text: [`This is page ${index + 1}.`] })));
  const screen = await render(
    <div className="flex flex-col" style={{ width: 627, height: 600 }}>
      <PdfViewer blob={blob} name="plan.pdf" />
    </div>,
  );
  await expect.element(page.getByLabelText('Page 1', { exact: true })).toBeVisible();
  const scroller = screen.container.querySelector('.overflow-auto') as HTMLElement;
  return { screen, scroller };
}

/** Returns how far below the pane's top a page begins. */
const topOf = (scroller: HTMLElement, pageNumber: number) => {
  const picture = scroller.querySelector(`[aria-label="Page ${pageNumber}"]`);
  return (picture?.getBoundingClientRect().top ?? Number.NaN) - scroller.getBoundingClientRect().top;
};

test('pages near the visible ones are drawn, and tell where one is', async () => {
  const { scroller } = await open(Array.from({ length: 500 }, () => A4));
  await expect.element(page.getByText('1 / 500')).toBeVisible();
  await expect.element(page.getByText('100%')).toBeVisible();
  scroller.scrollTop = 16 + 299 * (842 + 12);
  await expect.element(page.getByText('300 / 500')).toBeVisible();
  await expect.element(page.getByText('This is page 300.')).toBeInTheDocument();
  await expect.poll(() => topOf(scroller, 300)).toBe(0);
  expect(scroller.querySelectorAll('[role=img]').length).toBeLessThan(5);

  await page.getByRole('button', { name: 'Zoom in' }).click();
  await expect.element(page.getByText('125%')).toBeVisible();
  expect(topOf(scroller, 300)).toBe(0);
  await page.getByRole('button', { name: 'plan.pdf zoom — reset to fit' }).click();
  await expect.element(page.getByText('100%')).toBeVisible();
  expect(topOf(scroller, 300)).toBe(0);
});

test('pages fit the widest, also when it comes late', async () => {
  const { scroller } = await open([...Array.from({ length: 120 }, () => A4), { width: 1190, height: 842 }]);
  await expect.element(page.getByText('50%')).toBeVisible();
  scroller.scrollTop = scroller.scrollHeight;
  await expect.element(page.getByText('This is page 121.')).toBeInTheDocument();
});

test('a page with very much text leaves none for others, until it is out of view', async () => {
  const text = (
    await makePdf([
      { ...A4, text: ['First.', ...Array(101).fill('a'.repeat(1000))] },
      { ...A4, text: ['Second.'] },
    ]).text()
  ).replace('/F 12 Tf 14 TL', '/F .1 Tf 1 TL');
  const { container } = await render(
    <div className="flex flex-col" style={{ width: 627, height: 600 }}>
      <PdfViewer blob={new Blob([text])} name="plan.pdf" />
    </div>,
  );
  await expect.element(page.getByText('First.')).toBeInTheDocument();
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(page.getByText('Second.').query()).toBeNull();
  const scroller = container.querySelector('.overflow-auto') as HTMLElement;
  scroller.style.height = '100px';
  scroller.scrollTop = scroller.scrollHeight;
  await expect.element(page.getByText('Second.')).toBeInTheDocument();
});

test('a document with a password says so', async () => {
  const key = `<${'00'.repeat(32)}>`;
  const lock = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O${key}/U${key}>>/ID[<00><00>]`;
  const text = await makePdf([{ ...A4, text: [] }]).text();
  await render(<PdfViewer blob={new Blob([text.replace('/Root', `${lock}/Root`)])} name="letter.pdf" />);
  await expect.element(page.getByText('This PDF is password-protected.')).toBeVisible();
});

test('a few bytes that claim 100 million pages are a card to save', async () => {
  const blob = joinPdf([
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Count 100000000/Kids[3 0 R 5 0 R]>>',
    '<</Type/Pages/Parent 2 0 R/Count 99999999/Kids[4 0 R]>>',
    '<</Type/Page/Parent 3 0 R/MediaBox[0 0 595 842]>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]>>',
  ]);
  await render(<PdfViewer blob={blob} name="plan.pdf" />);
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeVisible();
  await expect.element(page.getByText('plan.pdf')).toBeVisible();
});

test('a page that claims to be endless can be scrolled', async () => {
  const { scroller } = await open([{ width: 1e9, height: 1e9 }]);
  await expect.element(page.getByText('This is page 1.')).toBeInTheDocument();
  expect(scroller.scrollHeight).toBeGreaterThan(1e7);
});

test('a document that takes too long to draw becomes a card to save, and others stay', async () => {
  const blob = joinPdf([
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Count 1/Kids[3 0 R]>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R>>',
    `<</Length 60000>>stream\n${'[.001] 0 d 0 0 m 595 842 l S '.repeat(2000)}\nendstream`,
  ]);
  const { scroller } = await open([A4, A4, A4, A4, A4]);
  await render(<PdfViewer blob={blob} name="endless.pdf" />);
  await expect.element(page.getByRole('button', { name: 'Save', exact: true })).toBeVisible();
  scroller.scrollTop = scroller.scrollHeight;
  await expect.element(page.getByText('This is page 5.')).toBeInTheDocument();
});
