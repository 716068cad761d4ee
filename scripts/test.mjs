// Runs every check of the project.
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { buildParts } from './build.mjs';
import { root, setUp } from './set-up.mjs';

if (process.argv.includes('--help')) {
  console.log(`./test [--project unit|state|page|app] [PATH …]

Checks types, lint and build, then runs the tests: all of them, or those whose path contains a PATH. Without the rest:
npx vitest run PATH`);
  process.exit();
}

await setUp();

const bin = (name) => join(root, 'node_modules/.bin', name);
const shell = process.platform === 'win32'; // on Windows, the programs of packages are scripts
const run = (name, ...args) => promisify(execFile)(bin(name), args, { cwd: root, shell, maxBuffer: Infinity });

/** The output of failed checks. It is printed after the tests, where people see it. */
const failures = [];

async function check(name, work) {
  const started = performance.now();
  const mark = await work.then(
    () => '✓',
    (error) => {
      failures.push(`✗ ${name}\n${error.stdout === undefined ? error : error.stdout + error.stderr}`);
      return '✗';
    },
  );
  console.log(`${mark} ${name} (${((performance.now() - started) / 1000).toFixed(1)} s)`);
}

await Promise.all([
  check('types', run('tsc', '-b')),
  check('lint', run('biome', 'check', '--error-on-warnings', '.')),
  check('order of imports', promisify(execFile)(process.execPath, [join(root, 'scripts/import-order.mjs')])),
  check('build', buildParts()),
]);

const tests = spawn(bin('vitest'), ['run', ...process.argv.slice(2)], { cwd: root, shell, stdio: 'inherit' });
const [code] = await once(tests, 'exit');
for (const failure of failures) console.log(`\n${failure}`);
process.exitCode = code === 0 && failures.length === 0 ? 0 : 1;
