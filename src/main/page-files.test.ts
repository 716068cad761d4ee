import { execFileSync } from 'node:child_process';
import { closeSync, mkdirSync, mkdtempSync, openSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { localImageURL, UI_ORIGIN } from '@vorn/shared/local-images';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createPageFiles } from './page-files';

const png = Buffer.from('\x89PNG\r\n\x1a\n…', 'latin1');
const dir = mkdtempSync(join(tmpdir(), 'page-files-'));
const serve = createPageFiles({ pageDir: join(dir, 'page'), userDataDir: join(dir, 'data') });

beforeAll(() => {
  for (const folder of ['page', 'page/assets', 'page-secrets', 'data', 'data/config', 'pictures']) {
    mkdirSync(join(dir, folder));
  }
  writeFileSync(join(dir, 'page/index.html'), 'the page');
  writeFileSync(join(dir, 'page/assets/a b.js'), 'the script');
  writeFileSync(join(dir, 'page-secrets/key.js'), 'secret');
  writeFileSync(join(dir, 'data/config/auth_token.enc'), png);
  writeFileSync(join(dir, 'pictures/photo 1 %'), png);
  writeFileSync(join(dir, 'pictures/drawing.txt'), '<?xml version="1.0"?>\n<SVG viewBox="0 0 1 1"/>');
  writeFileSync(join(dir, 'pictures/notes.png'), 'not a picture');
  symlinkSync(join(dir, 'data/config/auth_token.enc'), join(dir, 'pictures/link.png'));
});
afterAll(() => rmSync(dir, { recursive: true }));

const image = (path: string) => localImageURL(join(dir, path));

test.each([
  ['the page', `${UI_ORIGIN}/`, 'text/html; charset=utf-8'],
  ['the page with its settings', `${UI_ORIGIN}/index.html?gateway-port=1`, 'text/html; charset=utf-8'],
  ['a file of the page', `${UI_ORIGIN}/assets/a%20b.js`, 'text/javascript; charset=utf-8'],
  ['a missing file', `${UI_ORIGIN}/assets/c.js`, null],
  ['a folder', `${UI_ORIGIN}/assets`, null],
  ['a file beside the page', `${UI_ORIGIN}/..%2Fpage-secrets%2Fkey.js`, null],
  ['a broken address', `${UI_ORIGIN}/%ff`, null],
  ['an image by its content', image('pictures/photo 1 %'), 'image/png'],
  [
    'an image for a frame that draws',
    image('pictures/photo 1 %').replace(UI_ORIGIN, 'https://drawing-1.invalid'),
    null,
  ],
  ['a drawing', image('pictures/drawing.txt'), 'image/svg+xml'],
  ['text that is called an image', image('pictures/notes.png'), null],
  ['a missing image', image('pictures/none.png'), null],
  ['a folder instead of an image', image('pictures'), null],
  ['a relative path', localImageURL('package.json'), null],
  ['a secret', image('data/config/auth_token.enc'), null],
  ['a secret by a detour', `${image('pictures')}/../data/config/auth_token.enc`, null],
  ['a link to a secret', image('pictures/link.png'), null],
])('%s', async (_name, url, type) => {
  const { status, headers } = await serve({ url: new URL(url), method: 'GET', headers: {} });
  expect(status).toBe(type === null ? 404 : 200);
  if (type !== null) expect(headers['Content-Type']).toBe(type);
});

test('the page loads also while all other file accesses hang', async () => {
  const pipe = join(dir, 'pipe');
  execFileSync('mkfifo', [pipe]);
  const others = Array.from({ length: 4 }, () => open(pipe)); // as many as run at once; they wait for a writer
  const answer = serve({ url: new URL(`${UI_ORIGIN}/`), method: 'GET', headers: {} });
  const first = await Promise.race([answer.then(() => 'the page'), delay(1000, 'nothing')]);
  const writer = openSync(pipe, 'r+');
  for (const file of await Promise.all(others)) await file.close();
  closeSync(writer);
  expect(first).toBe('the page');
});
