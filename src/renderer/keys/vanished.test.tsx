import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { passTime, SETTLE_MS } from './settled';
import { watchKeys } from './window-keys';

const { keyboard } = userEvent;

let place: HTMLElement;
let field: HTMLTextAreaElement;
let composer: HTMLTextAreaElement;

beforeEach(() => {
  watchKeys({});
  passTime(SETTLE_MS); // the window has forgotten the last test
  document.body.innerHTML = `<p>Text</p><div><button>Next</button><textarea aria-label="File"></textarea></div>
    <div data-composer><textarea aria-label="Message"></textarea></div>`;
  place = document.querySelector('div') as HTMLElement;
  [field, composer] = document.querySelectorAll('textarea') as unknown as [HTMLTextAreaElement, HTMLTextAreaElement];
});

/** Presses a key where the focus is, and returns whether the press was let through. */
const press = (key: string) =>
  (document.activeElement as Element).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
  );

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
])('an Enter for a field that %s does nothing until people pause', async (_, vanish) => {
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

test('a second Enter at once does nothing elsewhere, unless something was typed between', () => {
  const button = document.querySelector('button') as HTMLElement;
  button.focus();
  press('Enter');
  composer.focus();
  expect(press('Enter')).toBe(false);
  passTime(SETTLE_MS);
  expect(press('Enter')).toBe(true);
  button.focus();
  press('a');
  expect(press('Enter')).toBe(true);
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

test('Enter makes a new line in a field that takes the place of the old one', async () => {
  field.focus();
  await keyboard('a');
  const renamed = document.body.appendChild(document.createElement('textarea'));
  field.remove();
  renamed.focus();
  expect(press('Enter')).toBe(true);
});
