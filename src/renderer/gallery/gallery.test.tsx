import axe from 'axe-core';
import { beforeAll, describe, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { loadMarkdown } from '../markdown/markdown-view';
import { ALL_SAMPLES } from './gallery';
import { showSample } from './test-sample';

beforeAll(loadMarkdown);

const SCHEMES = ['light', 'dark'];

test('switches between the schemes', async () => {
  await showSample('Menus');
  await page.getByRole('button', { name: 'Dark', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('dark');
  await page.getByRole('button', { name: 'Light', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('light');
});

test.each(SCHEMES)(
  'has no fault that a checker can find with a menu and a dialog open in the %s scheme',
  async (scheme) => {
    await showSample('Dialogs, and who takes the keys', scheme);
    await page.getByRole('button', { name: 'Delete hold.ts' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'More', exact: true }).click();
    expect(await faults()).toEqual([]);
  },
);

describe.each(ALL_SAMPLES.map(({ title }) => title))('%s', (title) => {
  test.each(SCHEMES)('has no fault that a checker can find in the %s scheme', async (scheme) => {
    await showSample(title, scheme);
    expect(await faults()).toEqual([]);
  });
});

async function faults() {
  // Labels of running work and code colours are fainter than text on purpose. Diffs are drawn by a library.
  const exclude = ['.loading-appear', '.shimmer-wave', '[style*="light-dark("]', 'diffs-container'];
  // Not needed: Chromium lets Tab reach every region that scrolls.
  const { violations } = await axe.run({ exclude }, { rules: { 'scrollable-region-focusable': { enabled: false } } });
  return violations.flatMap(({ id, nodes }) =>
    nodes
      .filter(({ html }) => id !== 'landmark-unique' || !html.includes('"Prompt"')) // a window shows only one prompt
      .map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`),
  );
}
