import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, resolve } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { keyFile } from '../../platform/gateway/src/owner-key.mjs';

test.each<[string, RequestListener]>([
  ['guesses the answer', (_, response) => response.setHeader('x-trace-id', '1').end('{"proof":"guessed"}')],
  ['never answers', () => {}],
])('joins nobody who has taken the port and %s, but says so', async (_, answer) => {
  const stranger = createServer(answer);
  await once(stranger.listen(0, '127.0.0.1'), 'listening');
  const { port } = stranger.address() as AddressInfo;
  mkdirSync(dirname(keyFile(port)), { recursive: true, mode: 0o700 });
  writeFileSync(keyFile(port), 'of a gateway that was killed');
  onTestFinished(() => {
    stranger.close();
    stranger.closeAllConnections();
    rmSync(keyFile(port));
  });

  const start = resolve(import.meta.dirname, '../../scripts/start.mjs');
  const place = ['--headless', '--gateway-port', String(port), '--gateway-data', 'memory'];
  const started = spawn(process.execPath, [start, ...place], { stdio: ['ignore', 'ignore', 'pipe'] });
  onTestFinished(() => void started.kill());
  const [log, [code]] = await Promise.all([text(started.stderr), once(started, 'exit')]);
  expect(code).toBe(1);
  expect(log).toBe(`Another program has taken port ${port}: "./start --gateway-port 0" picks a free one.\n`);
});
