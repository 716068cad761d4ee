const PROJECT_MRU_CAP = 100;

/** Returns the list after the project was used, or the same list if it was the latest already. */
export function touchProjectMru(mru: readonly (string | null)[], key: string | null): readonly (string | null)[] {
  if (mru[0] === key) return mru;
  return [key, ...mru.filter((other) => other !== key)].slice(0, PROJECT_MRU_CAP);
}
