import type { VProject } from '@vorn/gateway-api/projects';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestWindow } from '../store/test-window';
import { ProjectSelector } from './project-selector';

const NAMES = ['Skerry Line', 'Pier office', 'Tide tables', 'Galley & bar', ' ', 'Map tiles'];

/** Shows a selector of the first projects. Returns what is chosen there. */
async function showSelector(count: number, selectedProject?: VProject | null) {
  openTestWindow();
  const projects = NAMES.slice(0, count).map((name, index) => ({ id: `${index}`, name, devices: [] }) as never);
  const chosen: (string | undefined)[] = [];
  const { unmount } = await render(
    <ProjectSelector
      projects={projects}
      selectedProject={selectedProject}
      onSelectProject={(project) => chosen.push(project?.name ?? 'none')}
      onClose={() => chosen.push('closed')}
    />,
  );
  onTestFinished(unmount); // unmounted before the session ends, which the cards beside the rows need
  return chosen;
}

const row = (name: string) => page.getByRole('button', { name, exact: true });
const field = page.getByPlaceholder('Search projects...');

test('from six projects on, a search finds one, and the keys choose it', async () => {
  const chosen = await showSelector(6);
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(chosen.splice(0)).toEqual(['Pier office', 'closed']);

  await field.fill('TI');
  await expect.element(row('Skerry Line')).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(chosen.splice(0)).toEqual([' ', 'closed']);

  await field.fill('nothing');
  await expect.element(page.getByText('No projects found')).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(chosen.splice(0)).toEqual(['none', 'closed']);
});

test('the pointer takes over from the keys, and they from it', async () => {
  const chosen = await showSelector(6);
  await row('Tide tables').hover();
  await userEvent.keyboard('{Enter}');
  expect(chosen).toEqual([]);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(chosen.splice(0)).toEqual(['Galley & bar', 'closed']);
  await field.hover();
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(chosen.splice(0)).toEqual(['none', 'closed']);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(chosen).toEqual(['Skerry Line', 'closed']);
});

test('few projects need no search, and only a known choice is ticked', async () => {
  const chosen = await showSelector(5);
  await expect.element(row('Untitled')).toBeVisible();
  expect(field.query()).toBeNull();
  expect(document.querySelector('[aria-current]')).toBeNull();
  await row('Untitled').click();
  expect(chosen).toEqual([' ', 'closed']);
});

test('no project is a choice, too', async () => {
  await showSelector(5, null);
  await expect.element(row('No project')).toHaveAttribute('aria-current', 'true');
});
