import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { keyFile, prove } from '../../platform/gateway/src/owner-key.mjs';

/** Takes a port with a server that isn't the gateway, and writes a gateway's key for it. */
async function takePort(key: string, answer: RequestListener): Promise<number> {
  const server = createServer(answer);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  mkdirSync(dirname(keyFile(port)), { recursive: true, mode: 0o700 });
  writeFileSync(keyFile(port), key);
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
    rmSync(keyFile(port));
  });
  return port;
}

function start(port: number, ...options: string[]) {
  const script = resolve(import.meta.dirname, '../../scripts/start.mjs');
  const place = ['--headless', '--gateway-port', String(port), '--gateway-data', 'memory'];
  const started = spawn(process.execPath, [script, ...place, ...options], { stdio: ['ignore', 'pipe', 'pipe'] });
  onTestFinished(() => void started.kill());
  return started;
}

test.each<[string, RequestListener]>([
  ['guesses the answer', (_, response) => response.setHeader('x-trace-id', '1').end('{"proof":"guessed"}')],
  ['never answers', () => {}],
])('joins nobody who has taken the port and %s, but says so', async (_, answer) => {
  const port = await takePort('of a gateway that was killed', answer);
  const started = start(port);
  const [log, [code]] = await Promise.all([text(started.stderr), once(started, 'exit')]);
  expect(code).toBe(1);
  expect(log).toBe(`Another program has taken port ${port}: "./start --gateway-port 0" picks a free one.\n`);
});

test('joins a gateway of its own that was too busy to answer at first', async () => {
  const key = 'of a busy gateway';
  let isBusy = true;
  const port = await takePort(key, ({ url = '' }, response) => {
    if (!isBusy) {
      const question = new URL(url, 'http://gateway').searchParams.get('question');
      response.end(JSON.stringify({ proof: prove(key, `gateway ${question}`) }));
    }
    isBusy = false;
  });
  const profile = mkdtempSync(join(tmpdir(), 'vorn-start-'));
  const started = start(port, '--profile', profile, '--test-port');
  const [line] = await once(createInterface({ input: started.stdout }), 'line');
  expect(JSON.parse(line).gateway).toContain(String(port));
  started.kill();
  await once(started, 'exit');
  rmSync(profile, { recursive: true });
});
