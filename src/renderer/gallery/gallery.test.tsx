import axe from 'axe-core';
import { beforeAll, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadMarkdown } from '../markdown/markdown-view';
import { ALL_SAMPLES, Gallery } from './gallery';
import '../styles/app.css';

beforeAll(loadMarkdown);

const SCHEMES = ['light', 'dark'];

/** Shows only one sample: with all of them, a busy machine draws no frame for seconds. */
async function show(scheme: string, title: string) {
  document.documentElement.classList.toggle('dark', scheme === 'dark');
  await page.viewport(1440, 900);
  await render(<Gallery samples={ALL_SAMPLES.filter((one) => one.title === title)} />);
}

test('switches between the schemes', async () => {
  await show('light', 'Menus');
  await page.getByRole('button', { name: 'Dark', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('dark');
  await page.getByRole('button', { name: 'Light', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('light');
});

test.each(SCHEMES)(
  'has no fault that a checker can find with a menu and a dialog open in the %s scheme',
  async (scheme) => {
    await show(scheme, 'Dialogs, and who takes the keys');
    await page.getByRole('button', { name: 'Delete hold.ts' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'More', exact: true }).click();
    expect(await faults()).toEqual([]);
  },
);

describe.each(ALL_SAMPLES.map(({ title }) => title))('%s', (title) => {
  test.each(SCHEMES)('has no fault that a checker can find in the %s scheme', async (scheme) => {
    await show(scheme, title);
    expect(await faults()).toEqual([]);
  });

  test('is reached by Tab, and shows where the focus is', async () => {
    await show('light', title);
    await page.viewport(1440, 4000); // nothing scrolls away: what is far from view may be drawn anew when it comes back
    // Only what is there now: a picture that loads later may appear at a place that Tab has passed.
    const wanted = [
      ...document.querySelectorAll(
        'main :is(button:enabled, input:enabled, textarea:enabled, a[href], [tabindex="0"]):not([tabindex="-1"])',
      ),
    ];
    document.body.tabIndex = -1;
    document.body.focus(); // else Tab would continue from the position in the previous sample
    const reached = new Set<Element>();
    const unseen: Element[] = [];
    for (;;) {
      await userEvent.keyboard('{Tab}');
      const focused = document.activeElement;
      if (!focused || focused === document.body || reached.has(focused)) break;
      reached.add(focused);
      if (!hasRing(focused)) unseen.push(focused);
    }
    expect(wanted.filter((element) => element.checkVisibility() && !reached.has(element))).toEqual([]);
    expect(unseen).toEqual([]);
  });
});

/** Whether a focus ring is visible. Cards and fields with buttons draw it around more than the focused element. */
function hasRing(focused: Element) {
  const card = focused.closest('.rounded-card');
  const isAround = [focused, focused.parentElement, card].some(
    (element) => element && getComputedStyle(element).outlineStyle === 'solid',
  );
  return isAround || (card !== null && getComputedStyle(card, '::after').display === 'block');
}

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
