import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createVersionProbe, findToolboxProgram, spawnToolbox } from './program';

let dir: string;
/** Creates an application whose toolbox program runs this code. */
const program = (code: string) => {
  writeFileSync(join(dir, 'out/toolbox/index.js'), code);
  return findToolboxProgram(dir, {});
};

beforeAll(() => {
  dir = mkdtempSync(join(tmpdir(), 'vorn-program-'));
  mkdirSync(join(dir, 'out/toolbox'), { recursive: true });
  vi.spyOn(console, 'info').mockReturnValue();
});
afterAll(() => rmSync(dir, { recursive: true }));

test('the program beside the application runs supervised', async () => {
  const child = await spawnToolbox(program('process.stdout.write(process.argv.slice(2).join())'));
  const [output] = await child.stdout.toArray();
  expect(String(output)).toBe('--supervised');
});

test.each([
  ['a release', {}, true, '/app/resources'],
  ['another build', { VORN_TOOLBOX_BIN: '/other/program' }, false, '/other'],
  ['a release that is told so', { VORN_TOOLBOX_BIN: '/other/program' }, true, '/other'],
])('%s takes the module that lies beside its program', (_build, env, isRelease, dir) => {
  const { command, module } = findToolboxProgram('/app', env, isRelease);
  expect([dirname(command), module]).toEqual([dir, `${dir}/vorn-toolbox-native.node`]);
});

test('a program that cannot be started is a failure, not a crash', async () => {
  const missing = findToolboxProgram(dir, { VORN_TOOLBOX_BIN: join(dir, 'missing') });
  await expect(spawnToolbox(missing)).rejects.toThrow('ENOENT');
  expect(await createVersionProbe(missing)()).toBeNull();
});

test('the version is asked until it is known', async () => {
  const probe = createVersionProbe(program('process.exit(1)'));
  expect(await probe()).toBeNull();
  program('console.log(process.argv[2] === "--version" ? " 1.2.3 " : "")');
  expect(await Promise.all([probe(), probe()])).toEqual(['1.2.3', '1.2.3']);
  program('process.exit(1)');
  expect(await probe()).toBe('1.2.3');
});

test('a program that hangs has no version', async () => {
  const probe = createVersionProbe(program('process.on("SIGTERM", () => {}); setInterval(() => {}, 1000)'), 300);
  expect(await probe()).toBeNull();
});
