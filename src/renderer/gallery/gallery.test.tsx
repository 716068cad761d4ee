import axe from 'axe-core';
import { beforeEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Gallery } from './gallery';
import '../styles/app.css';

test('switches between the schemes', async () => {
  document.documentElement.classList.remove('dark');
  await render(<Gallery />);
  await page.getByRole('button', { name: 'Dark', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('dark');
  await page.getByRole('button', { name: 'Light', exact: true }).click();
  expect(getComputedStyle(document.body).colorScheme).toBe('light');
});

describe.each(['light', 'dark'])('in the %s scheme', (scheme) => {
  beforeEach(async () => {
    document.documentElement.classList.toggle('dark', scheme === 'dark');
    await page.viewport(1440, 900);
    await render(<Gallery />);
  });

  test('has no fault that a checker can find, also with a menu and a dialog open', async () => {
    expect(await faults()).toEqual([]);
    await page.getByRole('button', { name: 'Delete hold.ts' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'More', exact: true }).click();
    expect(await faults()).toEqual([]);
  });

  test('reaches everything by Tab, and shows where the focus is', async () => {
    await page.viewport(1440, 6000); // nothing scrolls away: what is far from view may be drawn anew when it comes back
    const reached = new Set<Element>();
    const unseen: Element[] = [];
    for (;;) {
      await userEvent.keyboard('{Tab}');
      const focused = document.activeElement;
      if (!focused || focused === document.body || reached.has(focused)) break;
      reached.add(focused);
      if (!hasRing(focused)) unseen.push(focused);
    }
    const wanted = document.querySelectorAll(
      'main :is(button:enabled, input:enabled, textarea:enabled, a[href], [tabindex="0"]):not([tabindex="-1"])',
    );
    expect([...wanted].filter((element) => !reached.has(element))).toEqual([]);
    expect(unseen).toEqual([]);
  });
});

/** Cards draw one around all that they hold. */
function hasRing(focused: Element) {
  const card = focused.closest('.rounded-card');
  const isOwn = getComputedStyle(focused).outlineStyle === 'solid';
  return isOwn || (card !== null && getComputedStyle(card, '::after').display === 'block');
}

async function faults() {
  // Labels of running work and code are fainter than text on purpose; what is in a diff is its renderer's.
  const exclude = ['.loading-appear', '.shimmer-wave', '[class~="text-primary/70"]', 'diffs-container'];
  const rules = {
    'scrollable-region-focusable': { enabled: false }, // Chromium lets keys reach whatever scrolls, and only that
    'landmark-unique': { enabled: false }, // here stand many of what a window has one of
  };
  const { violations } = await axe.run({ exclude }, { rules });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`),
  );
}
