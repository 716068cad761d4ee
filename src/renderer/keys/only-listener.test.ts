import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';

const renderer = resolve(import.meta.dirname, '..');
const EVERYWHERE =
  /(?:(?<![.\w])|\b(?:window|document|globalThis|self|ownerDocument|documentElement|body)\??\.)(?:addEventListener\(\s*['"`]key|onkey(?:down|up|press)\s*=)/;

test.each([
  ["addEventListener('keydown', act)", true],
  ["window.addEventListener(\n  'keyup', act)", true],
  ["element.ownerDocument.addEventListener('keydown', act)", true],
  ['document.onkeydown = act', true],
  ["field.addEventListener('keydown', act)", false],
  ['<input onKeyDown={act} />', false],
])('%s listens everywhere: %s', (code, listens) => {
  expect(EVERYWHERE.test(code)).toBe(listens);
});

test('no code but this folder’s listens for keys on the window or the document', () => {
  const sources = readdirSync(renderer, { recursive: true, encoding: 'utf8' }).filter(
    (path) =>
      /\.tsx?$/.test(path) && !/\.test\.tsx?$/.test(path) && !path.startsWith('keys') && !path.includes('node_modules'),
  );
  const listening = sources.filter((path) => EVERYWHERE.test(readFileSync(join(renderer, path), 'utf8')));
  expect(sources.length).toBeGreaterThan(0);
  expect(listening).toEqual([]);
});
