/*
 * Presses Control with K, W and Y in real fields of a browser and compares the text that is left.
 * The deleted text lives in a variable of the module and outlasts a test, so each test that
 * presses Y deletes something first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { useEmacsKeys } from './emacs-keys';

// The hook does nothing on other platforms, so this must be in place before a render.
beforeEach(() => void vi.stubGlobal('desktopBridge', { ...desktopBridge, platform: 'darwin' }));
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

function Fields() {
  useEmacsKeys();
  return (
    <>
      <textarea aria-label="Note" defaultValue={'first line\nsecond one here'} />
      {/* biome-ignore lint/a11y/useSemanticElements: the composer is such an element, too */}
      <div
        role="textbox"
        tabIndex={0}
        aria-label="Message"
        contentEditable="plaintext-only"
        suppressContentEditableWarning
      >
        some words
      </div>
      <input aria-label="Password" type="password" defaultValue="secret" />
    </>
  );
}

const field = (name: string) => page.getByRole('textbox', { name });
/**
 * Control is released after every letter, so "kk" also shows that pressing Control again doesn't
 * break the chain.
 */
const press = (keys: string) => userEvent.keyboard([...keys].map((key) => `{Control>}${key}{/Control}`).join(''));

async function putCaret(element: Element, at: number) {
  (element as HTMLElement).focus();
  if (element instanceof HTMLTextAreaElement) element.setSelectionRange(at, at);
  else getSelection()?.collapse(element.firstChild, at);
}

// The first K takes "first line", the second its line break. Later W takes "here" from 26 back to
// 22, then "one " back to 18, and puts each before the last: "one here".
test('lines and words that are deleted one after the other come back in one piece', async () => {
  await render(<Fields />);
  const note = field('Note');
  await putCaret(note.element(), 0);
  await press('kk');
  await expect.element(note).toHaveValue('second one here');
  await press('y');
  await expect.element(note).toHaveValue('first line\nsecond one here');

  await putCaret(note.element(), 26);
  await press('ww');
  await expect.element(note).toHaveValue('first line\nsecond ');
  const message = field('Message');
  await putCaret(message.element(), 4);
  await press('y');
  await expect.element(message).toHaveTextContent('someone here words');
});

// K empties the second line, and the arrow key ends that chain. At 10, W takes "line" and leaves
// the caret at 6, where K takes the line break: the buffer holds "line" and the break, without
// "second one here".
test('another key begins anew, and what lies after the caret goes after what lay before it', async () => {
  await render(<Fields />);
  const note = field('Note');
  await putCaret(note.element(), 11);
  await press('k');
  await userEvent.keyboard('{ArrowUp}{End}');
  await press('w');
  await press('k'); // deletes the line break
  await press('y');
  await expect.element(note).toHaveValue('first line\n');
});

test('a password stays out of it', async () => {
  await render(<Fields />);
  const password = page.getByLabelText('Password');
  await password.click();
  // With the caret at the start, K would have the whole value to delete.
  await userEvent.keyboard('{Home}');
  await press('k');
  await expect.element(password).toHaveValue('secret');
});
