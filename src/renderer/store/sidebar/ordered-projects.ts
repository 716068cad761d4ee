import type { VProject } from '@vorn/gateway-api/projects';
import { useMemo } from 'react';
import { useStore } from '../app-store';
import { useVornStore } from '../session/session-scope';
import type { StoreView } from '../store-view';

type Projects = readonly VProject[];

/** Sorts the newest projects first, and those without a date last. */
export function compareProjectsByRecency(a: VProject, b: VProject): number {
  return compareText(b.createdAt ?? '', a.createdAt ?? '') || compareText(a.id, b.id);
}

const compareText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Puts the projects that the user has arranged after all others, which keep their order. */
export function sortProjectsBySidebarOrder(projects: Projects, order: readonly string[]): VProject[] {
  const rest = new Map(projects.map((project) => [project.id, project]));
  const arranged = order.flatMap((id) => {
    const project = rest.get(id);
    return project && rest.delete(id) ? [project] : [];
  });
  return [...rest.values(), ...arranged];
}

const inSidebarOrder = (projects: Projects, order: readonly string[]) =>
  sortProjectsBySidebarOrder([...projects].sort(compareProjectsByRecency), order);

/** The projects as every menu and the project switcher show them. */
export const orderedProjects = ({ app, domain }: StoreView) => inSidebarOrder(domain.projects, app.sidebarProjectOrder);

export function useSidebarOrderedProjects(): VProject[] {
  const projects = useVornStore((state) => state.projects);
  const order = useStore((state) => state.sidebarProjectOrder);
  return useMemo(() => inSidebarOrder(projects, order), [projects, order]);
}
