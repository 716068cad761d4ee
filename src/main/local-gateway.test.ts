import { once } from 'node:events';
import { rmSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { startGateway } from '@vorn/gateway/start-gateway';
import { TestClient } from '@vorn/gateway/test-client';
import { expect, onTestFinished, test } from 'vitest';
import { keyFile, openWayToGateway } from './local-gateway';

test('the way leads to the own gateway, and to nobody who listens there once it has ended', async () => {
  const gateway = await startGateway({ port: 0, data: 'memory' });
  const client = (await TestClient.signIn(gateway.url)).at(`http://127.0.0.1:${await openWayToGateway(gateway.port)}`);
  expect(await client.call('GET', '/api/session')).toMatchObject({ status: 200 });
  const socket = client.connect('/ws/notifications');
  await socket.until(({ type }) => type === 'connected');
  await gateway.close();
  await socket.closed;
  writeFileSync(keyFile(gateway.port), 'of a gateway that was killed');

  let heard = '';
  const stranger = createServer((connection) => {
    connection
      .on('error', () => {})
      .on('data', (bytes) => {
        heard += bytes;
        connection.write('HTTP/1.1 200 OK\r\ncontent-length: 19\r\n\r\n{"proof":"guessed"}');
      });
  });
  onTestFinished(() => {
    stranger.close();
    rmSync(keyFile(gateway.port));
  });
  await once(stranger.listen(gateway.port, '127.0.0.1'), 'listening');
  await expect(client.call('GET', '/api/session')).rejects.toThrow();
  await client.connect('/ws/tools').closed;
  expect(heard).toContain('GET /_owner');
  expect(heard).not.toContain(client.token);
});

test.runIf(process.platform === 'linux')(
  'the way is closed to who takes the port of a connection at another address',
  async () => {
    const gateway = await startGateway({ port: 0, data: 'memory' });
    const port = await openWayToGateway(gateway.port);
    const ask = async (from: { localAddress: string; localPort?: number }) => {
      const socket = connect({ port, host: '127.0.0.1', ...from });
      onTestFinished(() => void socket.destroy());
      socket.on('error', () => {}).write('GET /api/session HTTP/1.1\r\nhost: 127.0.0.1\r\n\r\n');
      const answer = await new Promise((resolve) => socket.once('data', resolve).once('close', () => resolve(null)));
      return { socket, answer };
    };
    onTestFinished(() => gateway.close());
    const own = await ask({ localAddress: '127.0.0.1' });
    expect(String(own.answer)).toContain('HTTP/1.1 401');
    const { answer } = await ask({ localAddress: '127.0.0.2', localPort: own.socket.localPort });
    expect(answer).toBeNull();
  },
);
