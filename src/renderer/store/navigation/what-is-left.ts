import type { VornState } from '@vorn/client-core/store/vorn-store';
import { workspaceKeyOf } from '@vorn/client-core/threads/thread-overlays';
import type { VProject } from '@vorn/gateway-api/projects';
import { groupKeyFor, NEW_WORKSPACE, NO_PROJECT_GROUP } from './tab';

/** Which of the places where the user was still exist on the service. */
export interface WhatIsLeft {
  project(id: string | null): VProject | null;
  hasWorkspace(key: string): boolean;
  hasGroup(key: string): boolean;
  /** Returns the group to which a thread's tab belongs now, or undefined when the thread is archived or gone. */
  groupOf(threadId: string, groupKey: string): string | undefined;
}

/** Goes through all threads only once, however many tabs there are. */
export function whatIsLeft(domain: VornState, workspaceScopedTabs: boolean): WhatIsLeft {
  const projects = new Map(domain.projects.map((project) => [project.id, project]));
  const project = (id: string | null) => projects.get(id ?? '') ?? null;
  // While a list is missing, everything counts as still existing.
  if (!(domain.threadsSynced && domain.projectsSynced && domain.workspacesSynced)) {
    return { project, hasWorkspace: () => true, hasGroup: () => true, groupOf: (_, groupKey) => groupKey };
  }

  const projectKeys = new Map<string, string>();
  const workspaceKeys = new Set<string>();
  for (const thread of domain.threads) {
    if (thread.archived) continue;
    projectKeys.set(thread.id, groupKeyFor(project(thread.projectId)));
    workspaceKeys.add(workspaceKeyOf(thread));
  }
  const hasWorkspace = (key: string) => workspaceKeys.has(key) || domain.workspacesById.get(key) !== undefined;
  if (workspaceScopedTabs) {
    return {
      project,
      hasWorkspace,
      hasGroup: (key) => key === NEW_WORKSPACE || hasWorkspace(key),
      groupOf: (threadId, groupKey) => (projectKeys.has(threadId) ? groupKey : undefined),
    };
  }
  return {
    project,
    hasWorkspace,
    hasGroup: (key) => key === NO_PROJECT_GROUP || projects.has(key),
    groupOf: (threadId) => projectKeys.get(threadId),
  };
}
