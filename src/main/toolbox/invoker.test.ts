import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test, vi } from 'vitest';
import { parseInvokeRequest, ToolboxInvoker, type ToolboxNativeModule } from './invoker';

const request = { id: 'r1', operation: 'fs.read', version: 3, workdir: '/home/ada' };

/** Prepares an invocation. The test decides how it ends. */
function setUp() {
  const clock = createDrivenClock();
  const log: string[] = [];
  let resolve = (_terminalLine: string) => {};
  let reject = (_error: Error) => {};
  const ended = new Promise<string>((...settle) => {
    [resolve, reject] = settle;
  });
  const end = { resolve, reject };
  const run = vi.fn((_line: string, _onOutput: (line: string) => void) => ended);
  const cancel = vi.fn();
  class Invocation {
    run = run;
    cancel = cancel;
  }
  const initLogging = vi.fn();
  const loadModule = vi.fn(async (): Promise<ToolboxNativeModule> => ({ initLogging, Invocation }));
  const invoker = new ToolboxInvoker({ clock, loadModule, onLog: (line) => log.push(line) });
  return { invoker, clock, log, run, cancel, end, loadModule, initLogging };
}

test.each<[string, unknown]>([
  ['{"result":{"variant":"text","text":"hi"}}', { kind: 'result', result: { variant: 'text', text: 'hi' } }],
  ['{"error":{"code":"not_found","message":"gone"}}', { kind: 'error', code: 'not_found', message: 'gone' }],
  ['{"error":{},"result":1}', { kind: 'error', code: 'internal_error', message: '' }],
  ['Oops', { kind: 'failure', reason: 'no_terminal', message: 'unparseable terminal frame: Oops' }],
])('the terminal line %s', async (line, outcome) => {
  const { invoker, clock, end, run } = setUp();
  end.resolve(line);
  expect(await invoker.invoke({ ...request, id: undefined })).toEqual(outcome);
  expect(run.mock.calls[0]?.[0]).toBe('{"operation":"fs.read","version":3,"workdir":"/home/ada","input":{}}');
  expect(clock.pending).toBe(0);
});

test('what is not on the list of reads never runs', async () => {
  const { invoker, loadModule } = setUp();
  for (const [operation, version] of [
    ['fs.read', 2],
    ['fs.write', 3],
  ] as const) {
    expect(await invoker.invoke({ ...request, operation, version })).toEqual({
      kind: 'failure',
      reason: 'not_allowed',
      message: `${operation} v${version} is not allowlisted for the local transport`,
    });
  }
  expect(loadModule).not.toHaveBeenCalled();
});

test('an answer counts until five seconds after the cancelled deadline', async () => {
  const { invoker, clock, cancel, end } = setUp();
  const outcome = invoker.invoke(request);
  await clock.advanceAsync(29_999);
  expect(cancel).not.toHaveBeenCalled();
  await clock.advanceAsync(2001);
  expect(cancel).toHaveBeenCalledOnce();
  end.resolve('{"result":1}');
  expect(await outcome).toEqual({ kind: 'result', result: 1 });
  expect(clock.pending).toBe(0);
});

test('a module that never answers costs 35 seconds, and its late answer is only logged', async () => {
  const { invoker, clock, cancel, end, log } = setUp();
  const outcome = invoker.invoke(request);
  await clock.advanceAsync(35_000);
  const message = 'no terminal frame within 35000ms of dispatch';
  expect(await outcome).toEqual({ kind: 'failure', reason: 'timeout', message });
  invoker.cancel('r1');
  expect(cancel).toHaveBeenCalledOnce();
  end.resolve('{"result":1}');
  await clock.advanceAsync(0);
  expect(log.at(-1)).toBe('invoke fs.read v3: terminal frame after the timeout report');
});

test.each([
  [10_000, 'no_terminal'],
  [31_000, 'timeout'],
])('a run that fails after %i ms is reported as %s', async (ms, reason) => {
  const { invoker, clock, end } = setUp();
  const outcome = invoker.invoke(request);
  await clock.advanceAsync(ms);
  end.reject(new Error('broken'));
  expect(await outcome).toEqual({ kind: 'failure', reason, message: 'broken' });
});

test('the caller cancels by id, while it runs', async () => {
  const { invoker, clock, cancel, end } = setUp();
  const outcome = invoker.invoke(request);
  await clock.advanceAsync(0);
  invoker.cancel('other');
  expect(cancel).not.toHaveBeenCalled();
  invoker.cancel('r1');
  expect(cancel).toHaveBeenCalledOnce();
  end.resolve('{"error":{"code":"cancelled"}}');
  expect(await outcome).toEqual({ kind: 'error', code: 'cancelled', message: '' });
});

test('the module is loaded once, and again only after a failure', async () => {
  const { invoker, end, loadModule, initLogging } = setUp();
  end.resolve('{"result":1}');
  loadModule.mockRejectedValueOnce(new Error('missing'));
  const message = 'cannot load the toolbox module: missing';
  expect(await invoker.invoke(request)).toEqual({ kind: 'failure', reason: 'load_failed', message });
  await Promise.all([invoker.invoke(request), invoker.invoke(request)]);
  await invoker.invoke(request);
  expect(loadModule).toHaveBeenCalledTimes(2);
  expect(initLogging).toHaveBeenCalledOnce();
});

test('output lines of an unknown kind are logged', async () => {
  const { invoker, clock, run, end, log } = setUp();
  const outcome = invoker.invoke(request);
  await clock.advanceAsync(0);
  for (const line of ['{"type":"operation.output","output":"x"}', '{"type":"news"}', 'text'])
    run.mock.calls[0]?.[1](line);
  end.resolve('{"result":{"variant":"text"}}');
  await outcome;
  expect(log).toEqual([
    'invoke fs.read v3: unknown frame type=news',
    'invoke fs.read v3: non-frame output line: text',
    'invoke fs.read v3: result variant=text',
  ]);
});

test.each([
  [request, true],
  [{ ...request, id: undefined, input: { path: 'a' } }, true],
  [{ ...request, id: 7 }, false],
  [{ ...request, version: 2.5 }, false],
  [{ ...request, version: '3' }, false],
  [{ ...request, workdir: '' }, false],
  [{ ...request, operation: undefined }, false],
  [null, false],
  ['fs.read', false],
])('%j is well-formed: %s', (raw, accepted) => {
  expect(parseInvokeRequest(raw)).toEqual(accepted ? raw : null);
});
