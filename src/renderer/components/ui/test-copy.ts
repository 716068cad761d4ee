import { expect, vi } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';

/** Copies what an element shows, and expects that a paste into the field gives this text. */
export async function expectCopied(element: Element, field: Locator, text: string) {
  // All pages have one clipboard, and tests of another page may copy something in between.
  await vi.waitFor(async () => {
    getSelection()?.selectAllChildren(element);
    await userEvent.copy();
    await field.fill('');
    await userEvent.paste();
    expect((field.element() as HTMLTextAreaElement).value === text).toBe(true); // a comparison would print long texts
  });
}
