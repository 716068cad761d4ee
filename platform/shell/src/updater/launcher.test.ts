import { execFileSync } from 'node:child_process';
import { chmodSync, chownSync, cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

let dir: string;
const launcher = () => join(dir, 'My programs/vorn');
const updates = () => join(dir, 'My home/.cache/vorn');

beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'launcher-'));
  install('1.9.0');
  cpSync(join(import.meta.dirname, 'launcher.sh'), launcher());
  for (const version of ['1.8.0', '1.10.0']) lay('My home/.cache/vorn', version);
  chmodSync(updates(), 0o700);
});
afterEach(() => rmSync(dir, { recursive: true }));

function install(version: string) {
  lay('My programs', version);
  writeFileSync(join(dir, 'My programs/current'), `${version}\n`);
}

/** Creates a version that prints how it was started. */
function lay(folder: string, version: string) {
  const versionDir = join(dir, folder, 'versions', version);
  mkdirSync(versionDir, { recursive: true });
  const node = '#!/bin/sh\nprintf "%s\\n" "$0" "$VORN_LAUNCHER" "$VORN_UPDATES_DIR" "$2"\n';
  writeFileSync(join(versionDir, 'node'), node, { mode: 0o755 });
  writeFileSync(join(versionDir, 'a page.html'), 'page');
  writeFileSync(join(versionDir, 'files'), 'node\na page.html');
}

function start(program = launcher(), env: NodeJS.ProcessEnv = { HOME: join(dir, 'My home') }) {
  const options = { env: { PATH: process.env.PATH, ...env }, encoding: 'utf8', cwd: '/' } as const;
  const output = execFileSync(program, ['a  link'], options).trimEnd().split('\n');
  const [node, startedBy, updatesDir, argument] = output.map((line) =>
    line.startsWith('/') ? relative(dir, line) : line,
  );
  expect(argument).toBe('a  link');
  return { node, startedBy, updatesDir };
}

const installed = 'My programs/versions/1.9.0/node';
const updated = 'My home/.cache/vorn/versions/1.10.0/node';

test('an update starts, on behalf of what was installed', () => {
  symlinkSync(launcher(), join(dir, 'link'));
  mkdirSync(join(dir, 'My home/Library/Caches'), { recursive: true }); // some tools create this folder on Linux, too
  expect(start(join(dir, 'link'))).toEqual({
    node: updated,
    startedBy: 'My programs/vorn',
    updatesDir: 'My home/.cache/vorn',
  });
});

test.each<[string, () => void]>([
  ['lacks a file', () => rmSync(join(updates(), 'versions/1.10.0/a page.html'))],
  ['has an empty file', () => writeFileSync(join(updates(), 'versions/1.10.0/a page.html'), '')],
  ['cannot run', () => chmodSync(join(updates(), 'versions/1.10.0/node'), 0o644)],
  ['is still downloaded', () => rmSync(join(updates(), 'versions/1.10.0/files'))],
  ['is gone', () => rmSync(updates(), { recursive: true })],
  ['lies where others can write', () => chmodSync(updates(), 0o770)],
  ['is older', () => install('1.11.0')],
])('the installed version starts when the update %s', (_, change) => {
  change();
  expect(start().node).toMatch(/^My programs\//);
});

test.runIf(process.getuid?.() === 0)('nothing starts that belongs to another account', () => {
  chownSync(updates(), 65534, 65534);
  expect(start().node).toBe(installed);
});

test.each([
  ['without a home', {}, installed],
  ['with a cache elsewhere', { HOME: '/nowhere', XDG_CACHE_HOME: 'My home/.cache/' }, updated],
])('%s', (_, { HOME = '', XDG_CACHE_HOME = '' }: NodeJS.ProcessEnv, node) => {
  expect(start(launcher(), { HOME, XDG_CACHE_HOME: XDG_CACHE_HOME && join(dir, XDG_CACHE_HOME) }).node).toBe(node);
});

test('an AppImage starts the version that it holds, or a newer one', () => {
  const unpacked = join(updates(), 'vorn');
  cpSync(launcher(), unpacked);
  rmSync(join(updates(), 'versions/1.8.0/files'));
  const env = { HOME: join(dir, 'My home'), APPIMAGE: join(dir, 'Vorn.AppImage'), VORN_IMAGE_VERSION: '1.8.0' };
  expect(start(unpacked, env)).toMatchObject({ node: updated, startedBy: 'Vorn.AppImage' });
  rmSync(join(updates(), 'versions/1.10.0'), { recursive: true });
  expect(start(unpacked, env).node).toBe('My home/.cache/vorn/versions/1.8.0/node');
});
