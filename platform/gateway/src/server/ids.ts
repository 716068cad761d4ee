import { randomUUID } from 'node:crypto';

/** Returns a function that makes new ids. With `random`, which returns numbers in [0, 1), they can be repeated. */
export function createIds(random?: () => number): () => string {
  if (!random) return randomUUID;
  const digit = (from: number, count: number) => (from + Math.floor(random() * count)).toString(16);
  return () =>
    'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => (place === 'x' ? digit(0, 16) : digit(8, 4)));
}
