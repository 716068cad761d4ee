import type { VProject } from '@vorn/gateway-api/projects';
import { expect, test } from 'vitest';
import { compareProjectsByRecency, sortProjectsBySidebarOrder } from './ordered-projects';

const project = (id: string, createdAt: string | null = null) => ({ id, createdAt }) as VProject;
const ids = (projects: readonly VProject[]) => projects.map(({ id }) => id).join(' ');

test('projects stand by their age, those without a date last, and what the user has arranged after all others', () => {
  const projects = [
    project('undated'),
    project('twin-b', '2026-03-01'),
    project('old', '2026-01-01'),
    project('twin-a', '2026-03-01'),
  ].sort(compareProjectsByRecency);
  expect(ids(projects)).toBe('twin-a twin-b old undated');
  const order = ['undated', 'gone', 'twin-b', 'undated'];
  expect(ids(sortProjectsBySidebarOrder(projects, order))).toBe('twin-a old undated twin-b');
});
