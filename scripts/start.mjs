// Starts a development build of the application with a gateway of its own. Closing the application ends both.
import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { keyFile, PORT_TAKEN, prove } from '../platform/gateway/src/owner-key.mjs';
import { buildParts } from './build.mjs';
import { fail, needWritable, root, setUp } from './set-up.mjs';

const usage = `./start [--headless] [--profile DIR] [--gateway-port N] [--gateway-data FILE|memory] [--browser] [--test-port] [LINK]

  --headless          no window on the screen
  --profile DIR       user data apart from the normal one
  --gateway-port N    where the local gateway listens (8080; 0 picks a free port)
  --gateway-data      where it keeps its data: a file, or "memory"
  --browser           sign in through the browser, as users do
  --test-port         for tests: print {"gateway", "devtools"} once the first window has painted;
                      every account of this machine can then steer the window`;

const options = {
  headless: { type: 'boolean', default: false },
  profile: { type: 'string' },
  'gateway-port': { type: 'string', default: '8080' },
  'gateway-data': { type: 'string' },
  browser: { type: 'boolean', default: false },
  'test-port': { type: 'boolean', default: false },
  help: { type: 'boolean', default: false },
};

let parsed;
try {
  parsed = parseArgs({ options, allowPositionals: true });
} catch (error) {
  fail(`${error.message}\n\n${usage}`);
}
const { values, positionals: links } = parsed;
if (values.help) {
  console.log(usage);
  process.exit();
}

await setUp({ isForUsers: true });
await buildParts();

const profile = values.profile === undefined ? null : resolve(values.profile);
const data = values['gateway-data'] ?? join(profile ?? join(root, '.local'), 'gateway');
const gateway = await startGateway(values['gateway-port'], data === 'memory' ? data : resolve(data));

const main = spawn(
  process.execPath,
  [
    '--enable-source-maps',
    join(root, 'out/main/index.js'),
    '--gateway-port',
    String(gateway.port),
    ...(values.browser ? [] : ['--walk-sign-in']),
    ...(values.headless ? ['--headless'] : []),
    ...(profile ? ['--profile', profile] : []),
    ...(values['test-port'] ? ['--test-port'] : []),
    ...links,
  ],
  { stdio: ['ignore', 'inherit', 'inherit'] },
);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => main.kill(signal));
main.on('exit', (code, signal) => {
  gateway.stop();
  process.exitCode = signal ? 1 : (code ?? 1);
});

/**
 * Starts the gateway, or uses the one that an earlier start has left running. The gateway ends with the process that
 * started it, since it watches its standard input.
 */
async function startGateway(port, data) {
  if (await hasOwnGateway(port)) return { port, stop() {} };
  needWritable(dirname(keyFile(port)), 1);
  if (data !== 'memory') for (const place of [dirname(data), data]) needWritable(place, 50);
  const child = spawn(
    process.execPath,
    ['--enable-source-maps', join(root, 'out/gateway/index.js'), '--supervised', '--port', port, '--data', data],
    { stdio: ['pipe', 'pipe', 'inherit'] },
  );
  return new Promise((resolve) => {
    const end = async (code) => {
      if (code !== PORT_TAKEN) process.exit(1); // the gateway has printed the reason
      // Another start may have taken the port just now, or its gateway was too busy to answer at once.
      if (await hasOwnGateway(port, 5000)) return resolve({ port, stop() {} });
      fail(`Another program has taken port ${port}: "./start --gateway-port 0" picks a free one.`);
    };
    child.once('exit', end);
    createInterface({ input: child.stdout }).once('line', (line) => {
      child.off('exit', end);
      resolve({ port: JSON.parse(line).port, stop: () => child.stdin.end() });
    });
  });
}

/** Returns whether this account's own gateway listens on a port. Only that one knows the key. */
async function hasOwnGateway(port, patienceMs = 2000) {
  const question = randomUUID();
  try {
    const expected = prove(readFileSync(keyFile(port)), `gateway ${question}`);
    const signal = AbortSignal.timeout(patienceMs);
    const response = await fetch(`http://127.0.0.1:${port}/_owner?question=${question}`, { signal });
    return (await response.json()).proof === expected;
  } catch {
    return false; // there is no key, or no answer
  }
}
