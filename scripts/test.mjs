// Every check of the project, in one run. Arguments go to the tests: `./test --project unit packages`.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildParts } from './build.mjs';
import { root, setUp } from './set-up.mjs';

setUp();

const bin = (name) => join(root, 'node_modules/.bin', name);

/** Runs a check and shows what it printed once it has ended, so that checks side by side don't mix their lines. */
function check(name, command, args) {
  return new Promise((resolve) => {
    const started = performance.now();
    const child = spawn(command, args, { cwd: root, shell: process.platform === 'win32' });
    const output = [];
    child.stdout.on('data', (chunk) => output.push(chunk));
    child.stderr.on('data', (chunk) => output.push(chunk));
    child.on('error', (error) => output.push(Buffer.from(`${error}\n`)));
    child.on('close', (code) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${name} (${((performance.now() - started) / 1000).toFixed(1)} s)`);
      if (code !== 0) process.stdout.write(Buffer.concat(output));
      resolve(code === 0);
    });
  });
}

const checks = await Promise.all([
  check('types', bin('tsc'), ['-b']),
  check('lint', bin('biome'), ['check', '--error-on-warnings', '.']),
  buildParts().then(
    () => true,
    (error) => {
      console.log(`✗ build\n${error}`);
      return false;
    },
  ),
]);

const tests = spawn(bin('vitest'), ['run', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
  shell: process.platform === 'win32',
});
tests.on('close', (code) => process.exit(code || (checks.every(Boolean) ? 0 : 1)));
