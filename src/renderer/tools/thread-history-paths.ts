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

/** Returns the project and thread that a path names. Null for any other path, which stands for all threads. */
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

/** Returns the slug of the project in a path; null for threads outside any project, too. */
export function threadVfsProjectSlug(path: string): string | null {
  const project = scopeOf(path)?.project ?? NO_PROJECT;
  return project === NO_PROJECT ? null : project;
}

/** Whether a path leads into a single thread. */
export function isThreadScope(path: string): boolean {
  return scopeOf(path)?.thread !== undefined;
}

export function isNoProjectScope(path: string): boolean {
  return scopeOf(path)?.project === NO_PROJECT && !isThreadScope(path);
}

/** Returns the name that a project has in these paths. */
export function slugifyProjectName(name: string): string {
  const words = name.toLowerCase().replaceAll("'", '');
  return trimEnds(words.replace(/[^a-z0-9_]+/g, '-'), '-');
}
