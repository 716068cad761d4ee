import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';

const root = resolve(import.meta.dirname, '..');

/** Sets up a checkout that holds these files, with a script in place of npm. */
function setUp(npm: string, files: Record<string, unknown> = {}) {
  const checkout = mkdtempSync(join(tmpdir(), 'vorn-'));
  onTestFinished(() => rmSync(checkout, { recursive: true }));
  const parts = ['scripts/set-up.mjs', 'scripts/node-version.cjs'];
  const helpers = ['platform/shell/src/find-browser.mjs', 'platform/shell/src/why-not-writable.mjs'];
  for (const part of [...parts, ...helpers]) cpSync(join(root, part), join(checkout, part));
  writeFileSync(join(checkout, 'npm'), `#!/usr/bin/env node\n${npm}`, { mode: 0o755 });
  mkdirSync(join(checkout, 'node_modules'));
  for (const [path, content] of Object.entries(files)) writeFileSync(join(checkout, path), JSON.stringify(content));
  return spawn(process.execPath, ['-e', 'import("./scripts/set-up.mjs").then(({ setUp }) => setUp())'], {
    cwd: checkout,
    env: { ...process.env, PATH: `${checkout}:${process.env.PATH}` },
    stdio: ['ignore', 'ignore', 'pipe'],
    detached: true, // a group of their own, as in a terminal
  });
}

test.each([
  ['for this system stay', process.platform, process.arch, ''],
  ['for another system are replaced', 'another', process.arch, 'Installing packages …\n'],
  ['for another processor are replaced', process.platform, 'another', 'Installing packages …\n'],
])('packages %s', async (_, os, cpu, output) => {
  const library = { 'node_modules/library': { version: '1.0.0' } };
  const binary = { 'node_modules/binary': { version: '1.0.0', optional: true, os: [os], cpu: [cpu] } };
  const start = setUp('', {
    'package-lock.json': { packages: { '': {}, ...library } },
    'node_modules/.package-lock.json': { packages: { ...library, ...binary } },
  });
  expect(await text(start.stderr)).toBe(output);
});

/** It tidies up for long after Ctrl+C, like the real one. */
const SLOW_NPM = `process.on('SIGINT', () => {});
setTimeout(() => {}, 150_000); // longer than a test may take
console.error('npm has begun');`;

test('Ctrl+C ends the installation of packages, and npm with it', async () => {
  const start = setUp(SLOW_NPM);
  start.stderr.on('data', (text) => {
    if (String(text).includes('npm has begun')) process.kill(-Number(start.pid), 'SIGINT');
  });
  expect(await once(start, 'close')).toEqual([null, 'SIGINT']); // also waits for npm, which holds the pipe
});
