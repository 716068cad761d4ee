import { randomUUID } from 'node:crypto';

/** Returns the function that makes up new ids. With `random`, uniform in [0, 1), a test has the same ones each time. */
export function createIds(random?: () => number): () => string {
  if (!random) return randomUUID;
  const digit = (from: number, count: number) => (from + Math.floor(random() * count)).toString(16);
  return () =>
    'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => (place === 'x' ? digit(0, 16) : digit(8, 4)));
}
