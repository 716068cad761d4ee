import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { isStray, passTime, SETTLE_MS } from './settled';
import { watchKeys } from './window-keys';

const { keyboard } = userEvent;

let place: HTMLElement;
let field: HTMLTextAreaElement;
let composer: HTMLTextAreaElement;

beforeEach(() => {
  watchKeys({});
  passTime(SETTLE_MS); // the window has forgotten the last test
  document.body.innerHTML = `<p>Text</p><div><button>Next</button><textarea aria-label="File"></textarea></div>
    <textarea aria-label="Message"></textarea>`;
  place = document.querySelector('div') as HTMLElement;
  [field, composer] = document.querySelectorAll('textarea') as unknown as [HTMLTextAreaElement, HTMLTextAreaElement];
});

/** Presses a key where the focus is, and returns whether it may send something. */
function press(key: string, options: KeyboardEventInit = {}) {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...options });
  (document.activeElement as Element).dispatchEvent(event);
  return !isStray(event);
}

test.each<[string, () => void]>([
  ['is taken out of the page', () => place.remove()],
  [
    'is disabled',
    () => {
      for (const part of place.children) part.setAttribute('disabled', '');
    },
  ],
  ['is hidden', () => place.setAttribute('hidden', '')],
  ['is covered', () => place.setAttribute('inert', '')],
])('what people type for a field that %s sends nothing until they pause', async (_, vanish) => {
  field.focus();
  await keyboard('some');
  passTime(5000);
  vanish();
  composer.focus(); // a page may give the focus to what comes up
  for (const key of 'more words') {
    press(key);
    passTime(SETTLE_MS / 2);
  }
  expect(press('Enter')).toBe(false);
  passTime(SETTLE_MS);
  expect(press('Enter')).toBe(true);
});

test('a second Enter at once sends nothing, unless something was typed between, or the first made a new line', () => {
  composer.focus();
  expect([press('Enter'), press('Enter')]).toEqual([true, false]);
  passTime(SETTLE_MS);
  expect([press('Enter'), press('a'), press('Enter'), press('a')]).toEqual([true, true, true, true]);
  expect([press('Enter', { shiftKey: true }), press('Enter')]).toEqual([true, true]);
});

test.each<[string, () => unknown]>([
  ['Escape closes it', () => keyboard('{Escape}')],
  ['a shortcut closes it', () => keyboard('{Control>}b{/Control}')],
  ['Alt and an arrow lead away', () => keyboard('{Alt>}{ArrowLeft}{/Alt}')],
  ['Tab leads away', () => keyboard('{Tab}')],
  ['a click closes it', () => page.getByText('Text').click()],
  ['its text was deleted', () => keyboard('{Backspace}')],
  [
    'Enter has ended it',
    () => {
      field.onkeydown = (event) => event.preventDefault();
      press('Enter');
    },
  ],
])('who types on counts as looking when %s', async (_, act) => {
  field.focus();
  await keyboard('a');
  await act();
  field.remove();
  composer.focus();
  press('b');
  expect(press('Enter')).toBe(true);
});
