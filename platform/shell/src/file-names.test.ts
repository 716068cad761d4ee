import { expect, test } from 'vitest';
import { fileURL } from './file-names';

test.each([
  ['/home/ä b/50%#1?\n', 'file:///home/%C3%A4%20b/50%25%231%3F%0A'],
  ['/home/ä b/half \udcc3', 'file:///home/%c3%a4%20b/half%20%c3'],
])('%j is at %s', (path, url) => {
  expect(fileURL(path)).toBe(url);
});
