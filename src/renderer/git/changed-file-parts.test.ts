import { expect, test } from 'vitest';
import { type FilePart, partsOf } from './changed-file-parts';

const file = (path: number) => ({ path: `${path}` });
const files = Array.from({ length: 200 }, (_, index) => file(index * 1000));
const homes = (parts: readonly FilePart<{ path: string }>[]) =>
  new Map(parts.flatMap(({ key, files }) => files.map(({ path }) => [path, key])));

test('a file stays in its part, whatever comes and goes around it', () => {
  const first = partsOf(files, []);
  expect(Math.max(...first.map((part) => part.files.length))).toBeLessThan(50);

  const inBetween = Array.from({ length: 10 }, (_, index) => file(30_001 + index));
  const changed = [file(-1), ...files.slice(1, 31), ...inBetween, ...files.slice(31, 50), ...files.slice(52), file(1)];
  const second = partsOf(changed, first);
  expect(second.flatMap((part) => part.files)).toEqual(changed);
  for (const [path, key] of homes(second)) expect(homes(first).get(path) ?? key, path).toBe(key);

  // Thousands of new files in between get parts of their own.
  const many = partsOf([...files.slice(0, 10), ...Array.from({ length: 4000 }, (_, i) => file(9001 + i))], first);
  expect(Math.max(...many.map((part) => part.files.length))).toBeLessThanOrEqual(100);
});

test('files that change their order still stand in it', () => {
  const turned = files.toReversed();
  expect(partsOf(turned, partsOf(files, [])).flatMap((part) => part.files)).toEqual(turned);
});
