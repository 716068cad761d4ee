import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { projects } from '@vorn/gateway-api/projects';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Modal } from '../components/ui/dialogs/modal';
import { useStore } from '../store/app-store';
import { SessionScope } from '../store/session/session-scope';
import { openTestWindow } from '../store/test-window';
import { ProjectSwitcher } from './project-switcher';

afterEach(async () => {
  await userEvent.keyboard('{/Control}');
  await cleanup();
});

const NAMES = ['Skerry Line', 'Pier office', 'Tide tables'];
const switcher = page.getByRole('dialog', { name: 'Project switcher' });
const tile = (name: string) => switcher.getByRole('button', { name });
const tiles = () => [...document.querySelectorAll('[aria-label="Project switcher"] button')];
const highlighted = () => tiles().find((one) => one.ariaCurrent === 'true')?.textContent;

/** Turns the wheel; positive is away from the user. An event made by script lacks `wheelDeltaY`, so it is added. */
const turnWheel = (amount: number) =>
  dispatchEvent(Object.defineProperty(new WheelEvent('wheel', { cancelable: true }), 'wheelDeltaY', { value: amount }));

/** Opens a window in which "Skerry Line" is selected, and "Tide tables" was before. */
async function open() {
  const window = openTestWindow({
    store: useStore,
    threads: [
      testThread(1, 1, { project_id: idOf(2), status: 'suspended', suspended_reason: 'awaiting_approval' }),
      testThread(2, 1, { status: 'running' }),
    ],
  });
  const all = NAMES.map((name, index) =>
    projects.VProjectSchema.parse({
      id: idOf(index + 1),
      name,
      devices: [],
      created_at: `2026-01-0${index + 1}`,
      updated_at: '2026-01-09',
    }),
  );
  window.setDomain({ projects: all });
  for (const project of [all[2], all[0]]) window.app().switchProject(project ?? null);
  await render(
    <SessionScope>
      <input aria-label="Message" />
      <ProjectSwitcher />
    </SessionScope>,
  );
  return window;
}

const selected = () => useStore.getState().selectedProject?.name;

test('a quick press goes back and forth between the latest two projects', async () => {
  await open();
  await page.getByLabelText('Message').click();
  for (const name of ['Tide tables', 'Skerry Line']) {
    await userEvent.keyboard('{Control>}`');
    await expect.poll(highlighted).toBe(name);
    await userEvent.keyboard('{/Control}');
    await expect.poll(selected).toBe(name);
    await expect.element(switcher).not.toBeInTheDocument();
    await expect.element(page.getByLabelText('Message')).toHaveFocus();
  }
});

test('keys walk round all projects, the wheel stops at the ends, and Escape changes nothing', async () => {
  await open();
  await userEvent.keyboard('{Control>}`');
  expect(tiles().map((one) => one.textContent)).toEqual(['Skerry Line', 'Tide tables', 'Pier office', 'No project']);
  await expect.element(tile('Pier office').getByRole('img', { name: 'Has news' })).toBeInTheDocument();
  expect(page.getByRole('img', { name: 'Has news' }).elements()).toHaveLength(1);
  await userEvent.keyboard('``');
  await expect.poll(highlighted).toBe('No project');
  await userEvent.keyboard('`');
  await expect.poll(highlighted).toBe('Skerry Line');
  await userEvent.keyboard('{Shift>}`{/Shift}');
  await expect.poll(highlighted).toBe('No project');
  await new Promise((resolve) => setTimeout(resolve, 100)); // sooner, it could be a swipe from before that runs out
  turnWheel(400);
  await expect.poll(highlighted).toBe('No project');
  turnWheel(-400);
  await expect.poll(highlighted).toBe('Skerry Line');
  await userEvent.keyboard('`{Escape}{/Control}');
  await expect.element(switcher).not.toBeInTheDocument();
  expect(selected()).toBe('Skerry Line');
});

test('no project is switched beneath a dialog', async () => {
  await open();
  const dialog = await render(<Modal onClose={() => {}}>Sure?</Modal>);
  await userEvent.keyboard('{Control>}`{/Control}');
  expect(selected()).toBe('Skerry Line');
  await dialog.unmount();
  await userEvent.keyboard('{Control>}`{/Control}');
  await expect.poll(selected).toBe('Tide tables');
});

test('a pointer takes the highlight only once it moves on, and a click goes there', async () => {
  await open();
  await userEvent.keyboard('{Control>}`');
  await tile('Pier office').hover();
  expect(highlighted()).toBe('Tide tables');
  await tile('No project').hover();
  await expect.poll(highlighted).toBe('No project');
  await userEvent.keyboard('`');
  await expect.poll(highlighted).toBe('Skerry Line');
  await tile('Pier office').click();
  await expect.poll(selected).toBe('Pier office');
  await userEvent.keyboard('{/Control}');
  expect(selected()).toBe('Pier office');
});
