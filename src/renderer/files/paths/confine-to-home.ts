/** Returns a path as it is written from the home folder, "~". Null for one that leads out of it. */
export function confineToHome(path: string, homePath: string): string | null {
  if (path.split('/').includes('..')) return null;
  if (path === homePath) return '~';
  if (path.startsWith(`${homePath}/`)) return `~${path.slice(homePath.length)}`;
  return path === '~' || path.startsWith('~/') ? path : null;
}
