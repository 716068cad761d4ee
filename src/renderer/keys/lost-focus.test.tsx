import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { loseDraft, lostFocus } from './lost-focus';
import { watchKeys } from './window-keys';

const { keyboard } = userEvent;
const aFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

let place: HTMLElement;
let button: HTMLButtonElement;
let field: HTMLTextAreaElement;
let other: HTMLTextAreaElement;

beforeEach(() => {
  watchKeys({});
  document.body.innerHTML = `<p>Text</p><div><button>Next</button><textarea aria-label="File"></textarea></div>
    <textarea aria-label="Other"></textarea>`;
  place = document.querySelector('div') as HTMLElement;
  button = document.querySelector('button') as HTMLButtonElement;
  [field, other] = document.querySelectorAll('textarea') as unknown as [HTMLTextAreaElement, HTMLTextAreaElement];
});

function setDisabled(isDisabled: boolean) {
  for (const element of [button, field]) element.disabled = isDisabled;
}

test.each<[string, () => void]>([
  ['is taken out of the page', () => place.remove()],
  ['is disabled', () => setDisabled(true)],
  ['is hidden', () => place.setAttribute('hidden', '')],
  ['is covered', () => place.setAttribute('inert', '')],
])('tells what the keyboard was at when it %s, until Tab or a click', async (_, vanish) => {
  button.focus();
  await keyboard('{Enter}');
  expect(lostFocus()).toBeNull();
  vanish();
  await aFrame();
  expect(lostFocus()).toBe('button');
  await keyboard('{Enter}1');
  expect(lostFocus()).toBe('button');
  await keyboard('{Tab}');
  expect(lostFocus()).toBeNull();

  place.removeAttribute('hidden');
  place.removeAttribute('inert');
  setDisabled(false);
  document.body.append(place);
  field.focus();
  await keyboard('some{Enter}');
  vanish();
  other.focus(); // a page may give the focus to another field, where letters must not go
  await aFrame();
  expect(lostFocus()).toBe('field');
  await page.getByText('Text').click();
  expect(lostFocus()).toBeNull();
});

test.each<[string, () => Promise<unknown>]>([
  ['Escape closes it', () => keyboard('{Escape}')],
  ['a shortcut closes it', () => keyboard('{Control>}b{/Control}')],
  ['Alt and an arrow lead away', () => keyboard('{Alt>}{ArrowLeft}{/Alt}')],
  ['somebody comes back to the window', async () => dispatchEvent(new FocusEvent('focus'))],
  ['a click closes it', () => page.getByText('Text').click()],
  ['code leaves it', async () => (document.activeElement as HTMLElement).blur()],
])('nothing is lost when %s', async (_, act) => {
  for (const element of [button, field]) {
    element.focus();
    await keyboard('a');
    await act();
    element.remove();
    await aFrame();
    expect(lostFocus()).toBeNull();
  }
});

test('nothing is lost with a name that Enter ends, a draft that is kept, or a button that was clicked', async () => {
  field.onkeydown = (event) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    field.select();
    document.execCommand('delete');
  };
  field.focus();
  await keyboard('Name{Enter}');
  expect(field.value).toBe('');
  field.remove();
  expect(lostFocus()).toBeNull();

  other.setAttribute('data-draft', '');
  other.focus();
  await keyboard('a');
  other.remove();
  expect(lostFocus()).toBeNull();

  button.onclick = () => setTimeout(() => button.remove(), 1100);
  await page.getByRole('button').click();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
  expect(lostFocus()).toBeNull();
});

test('a draft whose place goes by itself is lost to whoever is writing there, and not after it was sent', async () => {
  other.setAttribute('data-draft', '');
  other.onkeydown = ({ key }) => key !== 'Enter'; // which sends
  other.focus();
  loseDraft();
  expect(lostFocus()).toBeNull();
  await keyboard('a');
  loseDraft();
  expect(lostFocus()).toBe('field');
  dispatchEvent(new Event('focus')); // whoever comes back to the window sees what is there
  expect(lostFocus()).toBeNull();
  await keyboard('b{Enter}');
  loseDraft();
  expect(lostFocus()).toBeNull();
});

test('whoever writes elsewhere, or goes there by a shortcut, has lost nothing any more', async () => {
  button.focus();
  await keyboard('{Enter}');
  button.remove();
  other.focus();
  expect(lostFocus()).toBe('button');
  await keyboard('a');
  expect(lostFocus()).toBeNull();

  field.focus();
  await keyboard('a');
  field.remove();
  await aFrame();
  expect(lostFocus()).toBe('field');
  await keyboard('{Control>}1{/Control}');
  other.focus();
  expect(lostFocus()).toBeNull();
});
