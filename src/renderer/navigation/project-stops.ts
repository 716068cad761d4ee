import { selectThreadRows } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { isThreadNeedsAttention, type VThread } from '@vorn/gateway-api/thread';
import { useMemo } from 'react';
import { useStore } from '../store/app-store';
import { currentRuntime } from '../store/session/running-session';
import { useVornStore } from '../store/session/session-scope';
import { orderedProjects } from '../store/sidebar/ordered-projects';
import { type StoreView, storeView } from '../store/store-view';

/** A project to switch to. Null stands for the threads without a project. */
export type ProjectStop = VProject | null;

const keyOf = (stop: ProjectStop) => stop?.id ?? null;

/** Returns the selected project first, then the others, with those used latest in front. */
export function switcherStops(view: StoreView): ProjectStop[] {
  const { selectedProject, projectMru } = view.app;
  const projects = orderedProjects(view);
  const byKey = new Map<string | null, ProjectStop>(projects.map((project) => [project.id, project]));
  byKey.set(null, null);
  const keys = new Set([keyOf(selectedProject), ...projectMru, ...byKey.keys()]);
  return [...keys].filter((key) => byKey.has(key)).map((key) => byKey.get(key) ?? null);
}

/** Returns the index of the stop that is `delta` places from the selected project. */
export function stopBeside(stops: readonly ProjectStop[], delta: number): number {
  const selectedKey = keyOf(useStore.getState().selectedProject);
  const index = stops.findIndex((stop) => keyOf(stop) === selectedKey);
  return wrapped(index + delta, stops.length);
}

export const wrapped = (index: number, length: number) => (index + length) % length;

/** Switches to the next or previous project of the menu. */
export function cycleProject(delta: 1 | -1) {
  if (!currentRuntime()) return;
  const stops = [...orderedProjects(storeView()), null];
  if (stops.length > 1) commitStop(stops[stopBeside(stops, delta)] ?? null);
}

/** Switches to a stop's project. The project may have changed since, and may even be gone. */
export function commitStop(stop: ProjectStop) {
  const { app, domain } = storeView();
  const project = stop && domain.projects.find(({ id }) => id === stop.id);
  if (project !== undefined) app.switchProject(project);
}

/** Returns the keys of projects with a thread that waits for the user, or that has ended unseen. */
export function useProjectsWithNews(): ReadonlySet<string | null> {
  const threads = useVornStore(selectThreadRows);
  const unread = useVornStore((state) => state.unackedSeqByThread);
  return useMemo(() => {
    const hasNews = ({ id, kind, status, suspendedReason }: VThread) =>
      kind !== 'subagent' &&
      (isThreadNeedsAttention(status, suspendedReason) ||
        (unread.has(id) && !['failed', 'running', 'pending'].includes(status)));
    return new Set(threads.filter(hasNews).map(({ projectId }) => projectId));
  }, [threads, unread]);
}
