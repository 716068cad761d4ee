import axe from 'axe-core';
import { beforeEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Gallery } from './gallery';
import '../styles/app.css';

describe.each(['light', 'dark'])('in the %s scheme', (scheme) => {
  beforeEach(async () => {
    document.documentElement.classList.toggle('dark', scheme === 'dark');
    await page.viewport(1440, 900);
    await render(<Gallery />);
  });

  test('has no fault that a checker can find, also with a menu and a dialog open', async () => {
    expect(await faults()).toEqual([]);
    await page.getByRole('button', { name: 'Delete hold.ts' }).click();
    await page.getByRole('button', { name: 'More' }).click();
    expect(await faults()).toEqual([]);
  });

  test('shows where the focus is, and reaches everything by Tab', async () => {
    const wanted = new Set(document.querySelectorAll('main :is(button, input, a, [tabindex="0"]):enabled'));
    const unseen: string[] = [];
    for (const _ of [...wanted]) {
      await userEvent.keyboard('{Tab}');
      const focused = document.activeElement as Element;
      wanted.delete(focused);
      if (getComputedStyle(focused).outlineStyle !== 'solid') unseen.push(focused.outerHTML);
    }
    expect([...wanted].map((element) => element.outerHTML)).toEqual([]);
    expect(unseen).toEqual([]);
  });
});

async function faults() {
  const { violations } = await axe.run(document, { resultTypes: ['violations'] });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`),
  );
}
