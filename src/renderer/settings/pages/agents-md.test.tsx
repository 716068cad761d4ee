import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { sessionStateDefaults } from '../../store/sign-in/session-defaults';
import { openTestWindow } from '../../store/test-window';
import { AgentsMdContent } from './agents-md';
import '../../styles/app.css';

const field = page.getByRole('textbox', { name: 'Instructions' });
let stored: string | null;

beforeEach(() => {
  stored = 'Be polite.';
});

const FERRY = {
  id: '11111111-1111-4111-8111-111111111111',
  name: 'Ferry',
  instructions: 'Knots, please.',
  devices: [],
  updated_at: '2026-03-01T08:00:00Z',
};

async function open() {
  const window = openTestWindow({
    store: useStore,
    answer(call) {
      if (/^.api.projects(\?|$)/.test(call.path)) return { projects: [FERRY] };
      if (call.path !== '/api/settings') return { project: { ...FERRY, ...(call.body as object) } };
      const { global_instructions = stored } = (call.body ?? {}) as { global_instructions?: string | null };
      stored = global_instructions;
      return { has_completed_onboarding: true, global_instructions };
    },
  });
  const { unmount } = await render(<AgentsMdContent />);
  await expect.element(field).toHaveValue('Be polite.');
  onTestFinished(async () => {
    await unmount(); // before the session ends
    useStore.setState(sessionStateDefaults());
  });
  return window;
}

test('what another window has written meanwhile stays, and so does the caret', async () => {
  await open();
  await field.click();
  await userEvent.keyboard('{Home}Do ');
  stored = 'Be polite.\nBe brief.';
  await expect.element(field).toHaveValue('Do Be polite.\nBe brief.');
  await userEvent.keyboard('now ');
  await userEvent.tab();
  await expect.poll(() => stored).toBe('Do now Be polite.\nBe brief.');
  await userEvent.fill(field, ' \n');
  await userEvent.tab();
  await expect.poll(() => stored).toBeNull();
});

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
  await expect.element(field).toHaveAccessibleDescription(reason);
  expect(toast('instructions:over-cap')).toMatchObject({ title: 'Instructions not saved', description: reason });
  await expect.element(field).toHaveValue(ROOF + end);
  await field.click();
  await userEvent.keyboard('{Control>}{End}{/Control}{Backspace}');
  await userEvent.tab();
  await expect.poll(() => stored).toBe(`${ROOF}.`);
  await expect.element(field).toHaveAccessibleDescription('');
});

test('a project has instructions of its own', async () => {
  const { calls } = await open();
  await userEvent.fill(field, 'For all.');
  await page.getByRole('button', { name: 'Scope Global' }).click();
  await page.getByRole('button', { name: 'Ferry' }).click();
  await expect.element(field).toHaveValue('Knots, please.');
  await userEvent.fill(field, 'Miles.');
  await userEvent.tab();
  const sent = () => calls.filter(({ path }) => path === `/api/projects/${FERRY.id}`).map(({ body }) => body);
  await expect.poll(sent).toEqual([{ instructions: 'Miles.' }]);
  expect(stored).toBe('For all.');
});
