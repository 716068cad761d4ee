import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { watchKeys } from './window-keys';

const { keyboard } = userEvent;

let place: HTMLElement;
let button: HTMLButtonElement;
let field: HTMLTextAreaElement;
let other: HTMLTextAreaElement;

beforeEach(() => {
  watchKeys({});
  dispatchEvent(new FocusEvent('focus')); // the window has forgotten the last test
  document.body.innerHTML = `<p>Text</p><div><button>Next</button><textarea aria-label="File"></textarea></div>
    <div data-composer><textarea aria-label="Other"></textarea></div>`;
  place = document.querySelector('div') as HTMLElement;
  button = document.querySelector('button') as HTMLButtonElement;
  [field, other] = document.querySelectorAll('textarea') as unknown as [HTMLTextAreaElement, HTMLTextAreaElement];
});

/** Presses Enter where the focus is, and returns whether the press was let through. */
function enter() {
  const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  return (document.activeElement as Element).dispatchEvent(press);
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
])('an Enter for what %s does nothing, once', async (_, vanish) => {
  button.focus();
  await keyboard('{Enter}');
  const { innerHTML } = place;
  vanish();
  other.focus(); // a page may give the focus to what comes up
  expect([enter(), enter(), enter()]).toEqual([false, true, true]);

  document.body.append(place);
  for (const name of ['hidden', 'inert']) place.removeAttribute(name);
  place.innerHTML = innerHTML;
  field = place.querySelector('textarea') as HTMLTextAreaElement;
  field.focus();
  await keyboard('some');
  vanish();
  other.focus();
  expect(enter()).toBe(false);
  await keyboard('more'); // without looking up
  expect([enter(), enter(), enter()]).toEqual([false, true, true]);
});

test.each<[string, () => unknown]>([
  ['Escape closes it', () => keyboard('{Escape}')],
  ['a shortcut closes it', () => keyboard('{Control>}b{/Control}')],
  ['Alt and an arrow lead away', () => keyboard('{Alt>}{ArrowLeft}{/Alt}')],
  ['Tab leads away', () => keyboard('{Tab}')],
  ['somebody comes back to the window', () => dispatchEvent(new FocusEvent('focus'))],
  ['a click closes it', () => page.getByText('Text').click()],
])('Enter counts when %s', async (_, act) => {
  for (const element of [button, field]) {
    element.focus();
    await keyboard('a');
    await act();
    element.remove();
    expect(enter()).toBe(true);
  }
});

test('Enter counts after a name that Enter has ended or an emptied field, and in what takes the place of the old one', async () => {
  field.onkeydown = (event) => event.key === 'Enter' && event.preventDefault();
  field.focus();
  await keyboard('Name{Enter}');
  field.remove();
  expect(enter()).toBe(true);

  other.focus();
  await keyboard('a{Backspace}');
  other.hidden = true;
  expect(enter()).toBe(true);

  const next = button.cloneNode(true) as HTMLElement;
  button.focus();
  await keyboard('{Enter}');
  button.replaceWith(next);
  next.focus();
  expect(enter()).toBe(true);

  const file = document.body.appendChild(document.createElement('textarea'));
  const renamed = document.body.appendChild(document.createElement('textarea'));
  file.focus();
  await keyboard('a');
  file.remove();
  renamed.focus();
  expect(enter()).toBe(true);
});
