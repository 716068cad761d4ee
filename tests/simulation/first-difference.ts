/** Returns where two values of plain data first differ, for people to read, or null if they are the same. */
export function firstDifference(a: unknown, b: unknown, path = ''): string | null {
  if (Object.is(a, b)) return null;
  if (!isObject(a) || !isObject(b)) return `${path}: ${show(a)} ≠ ${show(b)}`;
  if (a instanceof Date && b instanceof Date) return firstDifference(a.getTime(), b.getTime(), path);
  for (const key of new Set([...Object.keys(a), ...Object.keys(b)])) {
    const difference = firstDifference(a[key], b[key], path ? `${path}.${key}` : key);
    if (difference) return difference;
  }
  return null;
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

function show(value: unknown) {
  return (JSON.stringify(value) ?? 'nothing').slice(0, 300);
}
