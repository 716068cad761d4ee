/*
 * Runs the form in a browser with a connection whose answer each test gives by hand, so that it
 * can act while an attempt is still open. The first tests cover what is sent and what is refused
 * beforehand. The last ones unmount a form and open another, because name and address are kept
 * outside the component and a late answer may meet the text of a newer form.
 */
import type { ConnectResult } from '@vorn/client-core/integrations/integrations-slice';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { endSession } from '../../store/session/running-session';
import { openTestWindow } from '../../store/test-window';
import { AddServerForm } from './add-server-form';
import '../../styles/app.css';

/** Opens the form. The attempt to add a server ends when the test calls `answer`. */
async function openForm() {
  // Does nothing until an attempt has started; each attempt then puts its own resolver here. The
  // function returned below looks the variable up when it is called, so it settles the latest
  // attempt. Returning `answer` itself would hand out this first, empty one.
  let answer = (_result: ConnectResult) => {};
  const onConnectCustom = vi.fn(() => new Promise<ConnectResult>((resolve) => (answer = resolve)));
  const onClose = vi.fn();
  const { unmount } = await render(<AddServerForm onConnectCustom={onConnectCustom} onClose={onClose} />);
  return { onConnectCustom, onClose, unmount, answer: (result: ConnectResult) => answer(result) };
}

const field = (name: string) => page.getByLabelText(name, { exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Uses the keyboard because the button changes its label to "Working…" during an attempt and
 * couldn't be found by its old name.
 */
const submit = () => userEvent.keyboard('{Control>}{Enter}{/Control}');
const added = { ok: true, authorizeUrl: null, error: null };
const refused = { ok: false, authorizeUrl: null, error: 'There is no room for more servers.' };

// The name is checked before the address, and a name of spaces counts as empty. The last row shows
// that the scheme must be in lower case.
test.each([
  ['  ', 'https://tides.example/mcp', 'Name is required.'],
  ['Tides', 'tides.example/mcp', 'URL must start with http:// or https://.'],
  ['Tides', 'HTTPS://tides.example', 'URL must start with http:// or https://.'],
])('"%s" at "%s" is not sent', async (name, url, message) => {
  const { onConnectCustom } = await openForm();
  expect(document.activeElement).toBe(field('Name').element());
  await userEvent.fill(field('Name'), name);
  await userEvent.fill(field('URL'), url);
  await submit();
  await expect.element(page.getByRole('alert')).toHaveTextContent(message);
  expect(onConnectCustom).not.toHaveBeenCalled();
});

// Makes three attempts in one form: in key mode without a key, in key mode with one, and with
// OAuth while the key is still held in the form. Only the second may carry headers.
test('a key goes along as a secret, trimmed, and only where keys are asked for', async () => {
  const { onConnectCustom, answer } = await openForm();
  await userEvent.fill(field('Name'), ' Acme MCP (prod) ');
  await userEvent.fill(field('URL'), ' https://acme.example/mcp ');
  await button('API key').click();
  await submit();
  answer(refused);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await userEvent.fill(field('API key'), ' green-thumb ');
  await button('Save').click();
  answer(refused);
  await button('OAuth').click();
  await button('Connect').click();

  // The name is trimmed and put in lower case, then each run of other characters becomes one dash:
  // the space, the " (" and the ")". This is where the dash at the end comes from.
  const server = { name: 'acme-mcp-prod-', url: 'https://acme.example/mcp', description: 'Acme MCP (prod)' };
  const secret = { headers: { Authorization: 'Bearer green-thumb' }, secret_headers: ['Authorization'] };
  expect(onConnectCustom.mock.calls).toEqual([
    [server, 'static_headers'],
    [{ ...server, ...secret }, 'static_headers'],
    [server, 'oauth'],
  ]);
});

test('a server that is refused leaves all that was typed, and is sent once at a time', async () => {
  const { onConnectCustom, onClose, answer } = await openForm();
  await userEvent.fill(field('Name'), 'Tides');
  await userEvent.fill(field('URL'), 'https://tides.example');
  await submit();
  // Comes while the first attempt is still waiting, so it is ignored. Hence three submits in this
  // test make only two calls.
  await submit();
  await expect.element(button('Working…')).toBeVisible();
  answer(refused);
  await expect.element(page.getByRole('alert')).toHaveTextContent('There is no room for more servers.');
  await expect.element(field('Name')).toHaveValue('Tides');
  // The fields are read-only during an attempt, not disabled, so the focus stays where it was.
  expect(document.activeElement).toBe(field('URL').element());
  await submit();
  expect(onConnectCustom).toHaveBeenCalledTimes(2);
  expect(onClose).not.toHaveBeenCalled();
  answer(added);
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});

// Unmounting without Cancel or Escape leaves the drafts in place. The refusal arrives only after
// the session has ended and must neither clear them nor raise a toast.
test('a server that could not be added because the sign-in had run out is in the form after the return', async () => {
  openTestWindow({ store: useStore });
  const { unmount, answer } = await openForm();
  await userEvent.fill(field('Name'), 'Tides');
  await userEvent.fill(field('URL'), 'https://tides.example');
  await submit();
  await unmount();
  endSession();
  answer(refused);
  await openForm();
  await expect.element(field('Name')).toHaveValue('Tides');
  expect(useStore.getState().toasts).toEqual([]);
});

// Both answers are tried because they take different paths: a refusal sets an error in the old
// form, while a success could clear the drafts that the new form now uses.
test.each([refused, added])(
  'a form that is closed leaves nothing to the next one, nor does the answer %j',
  async (answer) => {
    const { app } = openTestWindow({ store: useStore });
    const closed = await openForm();
    await userEvent.fill(field('Name'), 'Tides');
    await userEvent.fill(field('URL'), 'https://tides.example');
    await submit();
    // Escape works even while the attempt is running. It clears the drafts but doesn't cancel the
    // attempt, whose answer is given further down.
    await userEvent.keyboard('{Escape}');
    expect(closed.onClose).toHaveBeenCalledOnce();
    await closed.unmount();

    const next = await openForm();
    await expect.element(field('Name')).toHaveValue('');
    await userEvent.fill(field('Name'), 'Loom');
    // The old form sent "Tides", but the draft now says "Loom". As the two differ, a success must
    // leave the draft alone.
    closed.answer(answer);
    await button('API key').click();
    await expect.element(field('Name')).toHaveValue('Loom');
    await button('Cancel').click();
    await expect.element(field('Name')).toHaveValue('');
    // One call each comes from Escape and from Cancel. A late success that closed the old form
    // again would make the first count two.
    expect([closed.onClose.mock.calls.length, next.onClose.mock.calls.length]).toEqual([1, 1]);
    expect(app().toasts).toEqual([]);
  },
);
