import { type ComponentProps, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime, SETTLE_MS } from './settled';
import { useWindowKeys } from './use-window-keys';
import type { KeyPlace } from './window-keys';

let heard: string[] = [];
beforeEach(() => {
  heard = [];
});

/** Lets so much time pass that a prompt and the agent take Enter and Escape. */
async function rest() {
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  passTime(SETTLE_MS);
}

/** A component that closes when it takes an Escape. */
function Opened({ place, name = place, onlyEscape = true }: { place: KeyPlace; name?: string; onlyEscape?: boolean }) {
  const [isOpen, setIsOpen] = useState(true);
  useWindowKeys(
    place,
    ({ key }) => {
      if (onlyEscape && key !== 'Escape') return false;
      heard.push(onlyEscape ? name : `${name}: ${key}`);
      if (key === 'Escape') setIsOpen(false);
      return true;
    },
    { enabled: isOpen },
  );
  return null;
}

/** Uses Enter and Escape itself, as a field for a new name does. */
const Field = ({ onUsed, ...props }: ComponentProps<'input'> & { onUsed?: () => void }) => (
  <input
    aria-label="name"
    onKeyDown={(event) => {
      if (event.key !== 'Enter' && event.key !== 'Escape') return;
      event.preventDefault();
      heard.push(`field: ${event.key}`);
      onUsed?.();
    }}
    {...props}
  />
);

function DialogWithField() {
  useWindowKeys('dialog', () => heard.push('dialog') > 0, { contains: (element) => element.matches('input') });
  return <Field autoFocus />;
}

/** A field that the first press removes. Another field takes its place. */
function Renaming() {
  const [isRenaming, setIsRenaming] = useState(true);
  if (!isRenaming) return <Field key="next" autoFocus />;
  return <Field key="name" autoFocus onUsed={() => setIsRenaming(false)} />;
}

test('ends with the first that acts, in one order whatever was opened when', async () => {
  const opened = [
    'agent',
    'bar',
    'tickedThreads',
    'prompt',
    'imageViewer',
    'dialog',
    'projectSwitcher',
    'menu',
  ] as const;
  await render(opened.map((place) => <Opened key={place} place={place} />));
  for (const _ of opened) {
    await rest();
    await userEvent.keyboard('{Escape}');
  }
  expect(heard).toEqual([
    'projectSwitcher',
    'imageViewer',
    'menu',
    'dialog',
    'bar',
    'tickedThreads',
    'prompt',
    'agent',
  ]);
});

test('gives a prompt and the agent no Escape that may have been meant for what was there before', async () => {
  await render([<Opened key="agent" place="agent" />, <Opened key="prompt" place="prompt" />]);
  await userEvent.keyboard('{Escape}');
  await rest();
  await render(<Field autoFocus />);
  await userEvent.keyboard('{Escape}');
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual(['field: Escape']);
  await rest();
  await userEvent.keyboard('{Escape}{Escape}');
  expect(heard).toEqual(['field: Escape', 'prompt']);
  passTime(SETTLE_MS);
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual(['field: Escape', 'prompt', 'agent']);
});

test('lets the focused field use a press, unless something was opened over it', async () => {
  const screen = await render(<Field autoFocus />);
  await screen.rerender(
    <>
      <Field autoFocus />
      <Opened place="menu" />
      <Opened place="agent" />
    </>,
  );
  await userEvent.keyboard('{Enter}{Escape}{Escape}{Enter}');
  expect(heard).toEqual(['menu', 'field: Escape', 'field: Enter']);
});

test('gives a dialog’s own field its turn before the dialog', async () => {
  await render(<DialogWithField />);
  await userEvent.keyboard('{Escape}');
  expect(heard).toEqual(['field: Escape']);
});

test.each([
  { above: 'dialog', reached: [] },
  { above: 'imageViewer', reached: [] },
  { above: 'menu', reached: ['older dialog: 1'] },
  { above: 'bar', reached: ['older dialog: 1'] },
] as const)('lets a press that a $above leaves alone reach $reached', async ({ above, reached }) => {
  await render(<Opened place="prompt" onlyEscape={false} />);
  await render(<Opened place="dialog" name="older dialog" onlyEscape={false} />);
  await render(<Opened place={above} />);
  await userEvent.keyboard('1');
  expect(heard).toEqual(reached);
});

test.each([
  { above: 'menu', reached: [] },
  { above: 'bar', reached: ['prompt: 1'] },
] as const)('keeps presses from a prompt beneath a menu, not beside a bar: $above', async ({ above, reached }) => {
  await render(<Opened place="prompt" onlyEscape={false} />);
  await render(<Opened place={above} />);
  await rest();
  await userEvent.keyboard('1');
  expect(heard).toEqual(reached);
});

test('acts once on a held key', async () => {
  await render(<Opened place="agent" onlyEscape={false} />);
  await render(<Renaming />);
  await userEvent.keyboard('{Enter>5/}');
  expect(heard).toEqual(['field: Enter']);

  heard = [];
  await render(<Opened place="menu" />);
  await userEvent.keyboard('{Escape>5/}');
  expect(heard).toEqual(['menu']);
});

test('leaves the keys of an input method alone', async () => {
  await render(
    <>
      <Field autoFocus />
      <Opened place="navigation" onlyEscape={false} />
      <Opened place="agent" />
    </>,
  );
  await cdp().send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await userEvent.keyboard('{Enter}{Escape}');
  expect(heard).toEqual([]);
});
