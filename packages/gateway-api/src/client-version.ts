type Semver = [major: number, minor: number, patch: number];

/** Build metadata after a "+" is ignored; null for a pre-release and for anything but three whole numbers. */
export function parseStrictSemver(text: string): Semver | null {
  const [, major, minor, patch] = /^(\d+)\.(\d+)\.(\d+)(?:\+|$)/.exec(text) ?? [];
  return patch === undefined ? null : [Number(major), Number(minor), Number(patch)];
}

/** Whether this version is older than the required one. A version that can't be read locks nobody out. */
export function isClientBelowMin(current: string, minimum: string | null): boolean {
  const have = parseStrictSemver(current);
  const need = parseStrictSemver(minimum ?? '');
  if (!have || !need) return false;
  return (have[0] - need[0] || have[1] - need[1] || have[2] - need[2]) < 0;
}
