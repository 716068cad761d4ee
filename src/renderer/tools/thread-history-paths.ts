import { trimEnds } from '@vorn/gateway-api/trim';

/** The user's threads look like files to the agent's file tools: "threads://projects/<project>/<thread>/…". */
export const THREAD_VFS_PREFIX = 'threads://';

const NO_PROJECT = 'no_project';

export function isThreadVfsPath(path: unknown): path is string {
  return typeof path === 'string' && path.startsWith(THREAD_VFS_PREFIX);
}

export function threadVfsSegments(path: string): string[] {
  return path.slice(THREAD_VFS_PREFIX.length).split('/').filter(Boolean);
}

/** Null for any other path, which means all threads. */
function scopeOf(path: string): { project: string; thread?: string } | null {
  const [root, project, thread] = threadVfsSegments(path);
  return root === 'projects' && project !== undefined ? { project, thread } : null;
}

export function friendlyThreadLabel(path: string): string {
  const scope = scopeOf(path);
  return scope ? (scope.thread ?? scope.project) : 'all threads';
}

export function isThreadVfsRoot(path: string): boolean {
  return scopeOf(path) === null;
}

/** Null too for the threads outside any project. */
export function threadVfsProjectSlug(path: string): string | null {
  const project = scopeOf(path)?.project ?? NO_PROJECT;
  return project === NO_PROJECT ? null : project;
}

/** Inside one thread. */
export function isThreadScope(path: string): boolean {
  return scopeOf(path)?.thread !== undefined;
}

export function isNoProjectScope(path: string): boolean {
  return scopeOf(path)?.project === NO_PROJECT && !isThreadScope(path);
}

/** How these paths name a project. */
export function slugifyProjectName(name: string): string {
  const words = name.toLowerCase().replaceAll("'", '');
  return trimEnds(words.replace(/[^a-z0-9_]+/g, '-'), '-');
}
