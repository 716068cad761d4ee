import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const root = resolve(import.meta.dirname, '..');

/** It tidies up for long after Ctrl+C, like the real one. */
const NPM = `#!/usr/bin/env node
process.on('SIGINT', () => {});
setTimeout(() => {}, 150_000); // longer than a test may take
console.error('npm has begun');`;

test('Ctrl+C ends the installation of packages, and npm with it', async () => {
  const checkout = mkdtempSync(join(tmpdir(), 'vorn-'));
  onTestFinished(() => rmSync(checkout, { recursive: true }));
  const parts = ['scripts/set-up.mjs', 'scripts/node-version.cjs'];
  const helpers = ['platform/shell/src/find-browser.mjs', 'platform/shell/src/why-not-writable.mjs'];
  for (const part of [...parts, ...helpers]) cpSync(join(root, part), join(checkout, part));
  writeFileSync(join(checkout, 'npm'), NPM, { mode: 0o755 });

  const start = spawn(process.execPath, ['-e', 'import("./scripts/set-up.mjs").then(({ setUp }) => setUp())'], {
    cwd: checkout,
    env: { ...process.env, PATH: `${checkout}:${process.env.PATH}` },
    stdio: ['ignore', 'ignore', 'pipe'],
    detached: true, // a group of their own, as in a terminal
  });
  start.stderr.on('data', (text) => {
    if (String(text).includes('npm has begun')) process.kill(-Number(start.pid), 'SIGINT');
  });
  expect(await once(start, 'close')).toEqual([null, 'SIGINT']); // also waits for npm, which holds the pipe
});
