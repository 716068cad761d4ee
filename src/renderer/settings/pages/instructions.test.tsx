/*
 * Tests the instructions page in a real browser against a made-up gateway. The account's text on
 * that gateway is the variable stored, which a PATCH overwrites and which a test may also change
 * to play another window. The tests type into the field, leave it with a tab or a click, and poll
 * until the expected text has been stored.
 */
import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { sessionStateDefaults } from '../../store/sign-in/session-defaults';
import { openTestWindow } from '../../store/test-window';
import { AgentsMdContent } from './instructions';
import '../../styles/app.css';

const field = page.getByRole('textbox', { name: 'Instructions' });
let stored: string | null;
/**
 * While true, a PATCH of the settings takes effect and still fails for the page.
 */
let isAnswerLost = false;

const FERRY = {
  id: '11111111-1111-4111-8111-111111111111',
  name: 'Ferry',
  instructions: 'Knots, please.',
  devices: [],
  updated_at: '2026-03-01T08:00:00Z',
};
let ferry = FERRY;

beforeEach(() => {
  stored = 'Be polite.';
  ferry = FERRY;
});

const SETTINGS = {
  has_completed_onboarding: true,
  timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  integrations: [],
};

async function open() {
  const window = openTestWindow({
    store: useStore,
    // One answer serves every request, with the fields of settings, project list and single
    // project together. The body is merged into the project, so that a change to it is echoed.
    answer({ method, path, body }) {
      if (method === 'PATCH' && path === '/api/settings') {
        // Stored before the throw below, since the case to play is a save that arrived but whose
        // answer got lost.
        stored = (body as { global_instructions: string | null }).global_instructions;
        if (isAnswerLost) throw new Error('lost');
      }
      return {
        ...SETTINGS,
        global_instructions: stored,
        projects: [ferry],
        project: { ...ferry, ...(body as object) },
      };
    },
  });
  const { unmount } = await render(<AgentsMdContent />);
  // The tests must not type before the stored text has reached the field.
  await expect.element(field).toHaveValue('Be polite.');
  onTestFinished(async () => {
    await unmount(); // before the session ends
    window.domain().dispose(); // else it would look for its texts during the next test
    useStore.setState(sessionStateDefaults());
  });
  return window;
}

test('what another window has written meanwhile stays, and so does the caret', async () => {
  await open();
  await field.click();
  await userEvent.keyboard('{Home}Do ');
  // Plays another window that adds a line while this one has typed "Do ".
  stored = 'Be polite.\nBe brief.';
  await expect.element(field).toHaveValue('Do Be polite.\nBe brief.');
  // The caret is not set again, so "now " lands behind "Do " only if it survived the incoming
  // text.
  await userEvent.keyboard('now ');
  await userEvent.tab();
  await expect.poll(() => stored).toBe('Do now Be polite.\nBe brief.');
  // A text of nothing but white space is stored as null.
  await userEvent.fill(field, ' \n');
  await userEvent.tab();
  await expect.poll(() => stored).toBeNull();
});

test('what arrived although its save failed is not there twice', async () => {
  const { app } = await open();
  vi.spyOn(console, 'error').mockReturnValue();
  await field.click();
  isAnswerLost = true;
  // Control and End go to the end of the whole text, not only of the line.
  await userEvent.keyboard('{Control>}{End}{/Control} Be brief');
  await userEvent.tab();
  await expect.poll(() => app().toasts).toHaveLength(1);
  isAnswerLost = false;
  await field.click();
  await userEvent.keyboard('{Control>}{End}{/Control}, too.');
  await userEvent.tab();
  await expect.poll(() => stored).toBe('Be polite. Be brief, too.');
});

/**
 * 9,999 characters, one short of the limit. With the bird it has a length of 10,001 but 10,000
 * characters, and is saved; with two dots it has 10,001 characters and is refused.
 */
const ROOF = 'The most that fits is ten thousand characters.'.padEnd(9999, '.');

test.each([
  ['🐦', true],
  ['..', false],
])('of a text whose last character is %s it is %s that it is saved', async (end, isSaved) => {
  const { toast } = await open();
  await userEvent.fill(field, ROOF + end);
  await userEvent.tab();
  const reason = "They're over the 10,000-character limit (currently 10,001). Trim the text to save.";
  if (isSaved) return expect.poll(() => stored).toBe(ROOF + end);
  await expect
    .poll(() => toast('instructions:over-cap'))
    .toMatchObject({ title: 'Instructions not saved', description: reason });
  // A refused text stays in the field, so that it can be trimmed.
  await expect.element(field).toHaveValue(ROOF + end);
  await field.click();
  // Removing one dot leaves exactly 10,000 characters, which still fit.
  await userEvent.keyboard('{Control>}{End}{/Control}{Backspace}');
  await userEvent.tab();
  await expect.poll(() => stored).toBe(`${ROOF}.`);
  expect(toast('instructions:over-cap')).toBeUndefined();
});

async function chooseFerry() {
  await page.getByRole('button', { name: 'Scope Global' }).click();
  await page.getByRole('button', { name: 'Ferry' }).click();
  await expect.element(field).toHaveValue('Knots, please.');
}

const sentFor = (calls: readonly GatewayCall[]) =>
  calls.filter(({ path }) => path === `/api/projects/${FERRY.id}`).map(({ body }) => body);

test('a project has instructions of its own', async () => {
  const { calls } = await open();
  // No tab follows here: leaving the field for the menu has to save this text under the old scope.
  await userEvent.fill(field, 'For all.');
  await chooseFerry();
  await userEvent.fill(field, 'Miles.');
  await userEvent.tab();
  await expect.poll(() => sentFor(calls)).toEqual([{ instructions: 'Miles.' }]);
  // The project's text must not have reached the account's instructions.
  expect(stored).toBe('For all.');
});
