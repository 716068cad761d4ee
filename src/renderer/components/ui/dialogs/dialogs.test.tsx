import { StrictMode, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime, SETTLE_MS } from '../../../keys/settled';
import { TextField } from '../controls/text-field';
import ImageSamples from '../image-lightbox/image-lightbox.samples';
import { Dropdown } from '../menus/dropdown';
import { MenuRow } from '../menus/menu-rows';
import DialogSamples from './dialogs.samples';
import { Modal } from './modal';
import '../../../styles/app.css';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const status = page.getByRole('status');
const focused = () => document.activeElement as HTMLElement;
const press = (keys: string) => userEvent.keyboard(keys);
/** Lets so much time pass that a prompt and the agent take Enter and Escape. */
async function rest() {
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  passTime(SETTLE_MS);
}

beforeEach(() => page.viewport(1000, 700));

test('a menu, its dialog, the prompt beneath and the agent end one by one', async () => {
  await render(<DialogSamples />);
  await button('Delete hold.ts').click();
  await button('More').click();
  await press('{Escape}');
  expect(button('Pin').query()).toBeNull();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await press('{Escape}');
  expect(page.getByRole('dialog').query()).toBeNull();
  await expect.element(status).toHaveTextContent('Agent running, prompt waiting, 0 allowed.');
  await rest();
  await press('{Escape}');
  await expect.element(status).toHaveTextContent('Agent running, prompt denied, 0 allowed.');
  await rest();
  await press('{Escape}');
  await expect.element(status).toHaveTextContent('Agent stopped, prompt denied, 0 allowed.');
});

test('what confirms a dialog or ends a rename allows no prompt', async () => {
  await render(<DialogSamples />);
  await button('Delete hold.ts').click();
  await press('{Control>}{Enter}{/Control}');
  expect(page.getByRole('dialog').query()).toBeNull();
  await button('Rename').click();
  await press('!{Enter>4/}');
  await expect.element(button('Delete hold.ts!')).toBeVisible();
  await expect.element(status).toHaveTextContent('Agent running, prompt waiting, 0 allowed.');
});

test('a dialog takes the focus, keeps it with its menus, and gives it back', async () => {
  await render(
    <>
      <button type="button">Beneath</button>
      <DialogSamples />
    </>,
  );
  (button('Delete hold.ts').element() as HTMLElement).focus();
  await press('{Enter}');
  const dialog = page.getByRole('dialog').element();
  expect(dialog.contains(document.activeElement)).toBe(true);
  (button('Beneath').element() as HTMLElement).focus();
  expect(dialog.contains(document.activeElement)).toBe(true);
  const reason = page.getByRole('textbox', { name: 'Reason' });
  await reason.click();
  (button('Beneath').element() as HTMLElement).focus();
  await expect.element(reason).toHaveFocus();
  await press('{Shift>}{Tab}{/Shift}');

  const stops = ['Reason', 'From this device', 'More', 'Cancel', 'Delete', 'Reason'];
  for (const name of stops) {
    await press('{Tab}');
    await expect.element(focused()).toHaveAccessibleName(name);
  }
  await press('{Shift>}{Tab}{/Shift}');
  await expect.element(focused()).toHaveAccessibleName('Delete');

  await button('More').click();
  for (const name of ['Pin', 'Rename', 'Move to project', 'Delete', 'Pin']) {
    await press('{Tab}');
    await expect.element(focused()).toHaveAccessibleName(name);
  }
  await press('{Escape}');
  await expect.element(button('More')).toHaveFocus();
  await press('{Enter}{Tab}{Tab}{Tab}{Enter}');
  await expect.element(button('Skerry Line')).toHaveFocus();
  await press('{Enter}');
  await expect.element(button('More')).toHaveFocus();
  await press('{Escape}');
  await expect.element(button('Delete hold.ts')).toHaveFocus();
});

function MenuWithDialog() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Dropdown triggerLabel="Projects">
        <MenuRow label="New project" onClick={() => setIsOpen(true)} />
      </Dropdown>
      {isOpen && (
        <Modal onClose={() => setIsOpen(false)}>
          <TextField autoFocus />
        </Modal>
      )}
    </>
  );
}

test('a dialog that a menu has opened gives the focus back to the button of the menu', async () => {
  await render(<MenuWithDialog />);
  await press('{Tab}{Enter}{Tab}{Enter}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await press('{Escape}');
  await expect.element(button('Projects')).toHaveFocus();
});

test('an image viewer gives the focus back, too', async () => {
  await render(<ImageSamples />);
  await button('Open a linked one').click();
  await press('{Escape}');
  await expect.element(button('Open a linked one')).toHaveFocus();
});

test('a field that asks for the focus has it, also in strict mode', async () => {
  await render(<button type="button">Beneath</button>);
  await button('Beneath').click();
  await render(
    <StrictMode>
      <Modal onClose={() => {}}>
        <TextField autoFocus />
      </Modal>
    </StrictMode>,
  );
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('a press in a dialog closes the menu that was opened over it', async () => {
  await render(<DialogSamples />);
  await button('Delete hold.ts').click();
  await button('More').click();
  await page.getByRole('heading', { name: 'Delete hold.ts?' }).click();
  expect(button('Pin').query()).toBeNull();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

test('a press on the backdrop closes a dialog; one that began in the card, or in a menu of it, does not', async () => {
  await render(<DialogSamples />);
  await button('Delete hold.ts').click();
  await button('From this device').click();
  await button('Everywhere').click();
  await userEvent.dragAndDrop(page.getByRole('heading', { name: 'Delete hold.ts?' }), page.getByRole('dialog'), {
    targetPosition: { x: 5, y: 600 },
  });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await page.getByRole('dialog').click({ position: { x: 5, y: 600 } });
  expect(page.getByRole('dialog').query()).toBeNull();
  await expect.element(button('Delete hold.ts')).toHaveFocus();
});

test.each([
  { content: 100, top: 140, height: 100 },
  { content: 500, top: 100, height: 500 },
  { content: 2000, top: 28, height: 644 },
])('a dialog of $content px starts at $top', async ({ content, ...box }) => {
  await render(
    <Modal onClose={() => {}} padded={false}>
      <div style={{ height: content - 2 }}>card</div>
    </Modal>,
  );
  const card = page.getByText('card').element().parentElement?.getBoundingClientRect();
  expect({ top: Math.round(card?.top ?? 0), height: Math.round(card?.height ?? 0) }).toEqual(box);
});

function Hideable() {
  const [hidden, setHidden] = useState(false);
  return (
    <Modal onClose={() => setHidden(!hidden)} hidden={hidden}>
      <input aria-label="Note" />
    </Modal>
  );
}

test('a hidden dialog keeps its text, focus and keys', async () => {
  await render(<Hideable />);
  await press('{Tab}broken');
  await press('{Escape}');
  expect(getComputedStyle(page.getByRole('dialog').element()).opacity).toBe('0');
  await press('{Escape}!');
  expect(getComputedStyle(page.getByRole('dialog').element()).opacity).toBe('1');
  await expect.element(page.getByRole('textbox')).toHaveValue('broken!');
});
