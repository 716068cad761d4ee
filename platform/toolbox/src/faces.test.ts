import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { buildParts } from '../../../scripts/build.mjs';
import { queue, startFakeGateway } from './fake-gateway';
import { makeFolder } from './fixtures';
import { splitRecords } from './split-records';

// Tests the built program and module, which are started in the same way as by the application.

const built = (name: string) => resolve(import.meta.dirname, '../../../out/toolbox', name);

beforeAll(() => buildParts(['toolbox']));

function startProgram() {
  const program = spawn(process.execPath, [built('index.js'), '--supervised'], { stdio: ['pipe', 'pipe', 'inherit'] });
  onTestFinished(() => {
    program.kill('SIGKILL');
  });
  const events = queue<Record<string, unknown>>();
  program.stdout.on(
    'data',
    splitRecords(0x0a, (line) => events.put(JSON.parse(line.toString()))),
  );
  const command = (line: object | string) =>
    program.stdin.write(`${typeof line === 'string' ? line : JSON.stringify(line)}\n`);
  return { program, events, command, ended: once(program, 'exit') };
}

test('the supervised program serves a gateway as it is told on its standard streams', async () => {
  const gateway = await startFakeGateway();
  const { program, events, command, ended } = startProgram();
  expect(await events.take()).toEqual({ type: 'hello', version: expect.any(String), control_protocol: 1 });
  command('no message at all');
  command({ type: 'config.set', gateway_url: gateway.url, token: 'token' });
  expect(await events.take()).toEqual({ type: 'state.connecting' });
  const { send, receive } = await gateway.accept();
  await receive('hello');
  send({ type: 'registered', device_id: 'device' });
  expect(await events.take()).toEqual({ type: 'state.registered' });
  const request = { operation: 'fs.list', version: 2, workdir: await makeFolder({ file: '' }), input: { path: '.' } };
  send({ type: 'operation.run', request_id: '1', ...request });
  expect(await receive('operation.done')).toMatchObject({ result: { entries: [{ path: 'file' }] } });
  command({ type: 'park', reason: 'suspend' });
  expect(await events.take()).toEqual({ type: 'state.parked', cause: 'suspend' });
  program.kill('SIGTERM');
  expect(await ended).toEqual([0, null]);
});

test('the supervised program ends with whoever started it, and tells its version', async () => {
  const { program, events, ended } = startProgram();
  const { version } = await events.take();
  program.stdin.end();
  expect(await ended).toEqual([0, null]);
  expect(execFileSync(process.execPath, [built('index.js'), '--version'], { encoding: 'utf8' }).trim()).toBe(version);
});

test('the module answers requests side by side, and a cancelled one at once', async () => {
  const { initLogging, Invocation } = await import(pathToFileURL(built('module.js')).href);
  initLogging(() => {});
  const invoke = (request: object) => {
    const invocation = new Invocation();
    return { invocation, answer: invocation.run(JSON.stringify(request), () => {}).then(JSON.parse) };
  };
  const workdir = await makeFolder({ file: 'text' });
  const endless = invoke({
    id: 'a',
    operation: 'fs.list',
    version: 2,
    workdir: '/',
    input: { path: '.', pattern: '' },
  });
  const { answer } = invoke({ operation: 'fs.read', version: 3, workdir, input: { path: 'file' } });
  expect(await answer).toMatchObject({ result: { variant: 'text', content: 'text' } });
  endless.invocation.cancel();
  expect(await endless.answer).toEqual({ error: { code: 'cancelled', message: expect.any(String) } });
  await expect(new Invocation().run('{', () => {})).rejects.toThrow(SyntaxError);
});
