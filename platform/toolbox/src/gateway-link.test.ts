import { hostname } from 'node:os';
import { expect, onTestFinished, test } from 'vitest';
import { queue, startFakeGateway } from './fake-gateway';
import { makeFolder } from './fixtures';
import { GatewayLink, type LinkEvent } from './gateway-link';

async function startLink(times: object = {}) {
  const gateway = await startFakeGateway();
  const events = queue<LinkEvent>();
  const options = { firstRetryMs: 5, silenceMs: 60_000, answerMs: 50, ...times };
  const link = new GatewayLink({ ...options, report: events.put, log: () => {} });
  onTestFinished(() => link.close());
  const connect = async (token = 'token') => {
    link.configure(gateway.url, token);
    const connection = await gateway.accept();
    connection.send({ type: 'registered', device_id: 'device' });
    return connection;
  };
  const states = async (count: number) => {
    const seen = [];
    while (seen.length < count) seen.push((await events.take()).type.slice('state.'.length));
    return seen;
  };
  return { gateway, link, events, connect, states };
}

test('announces this machine and carries out what the gateway asks', async () => {
  const { connect } = await startLink();
  const { token, send, receive } = await connect('secret');
  expect(token).toBe('secret');
  const operations = expect.arrayContaining(['fs.list:2', 'fs.read:3', 'git.state:1']);
  const machine = { name: hostname(), platform: process.platform, version: expect.any(String) };
  expect(await receive('hello')).toEqual({ type: 'hello', ...machine, operations });

  const workdir = await makeFolder({ file: 'text' });
  const request = { type: 'operation.run', operation: 'fs.read', version: 3, workdir, input: { path: 'file' } };
  send({ ...request, request_id: '1' });
  send({ type: 'ping', request_id: '2' });
  send({ ...request, request_id: '3', version: 99 });
  send({
    ...request,
    request_id: '4',
    operation: 'fs.list',
    workdir: '/',
    version: 2,
    input: { path: '.', pattern: '' },
  });
  send({ type: 'operation.cancel', request_id: '4' });
  expect(await receive('pong')).toEqual({ type: 'pong', request_id: '2' });
  const done = [await receive('operation.done'), await receive('operation.done'), await receive('operation.done')];
  expect(done.sort((a, b) => Number(a.request_id) - Number(b.request_id))).toEqual([
    { type: 'operation.done', request_id: '1', result: expect.objectContaining({ variant: 'text', content: 'text' }) },
    { type: 'operation.done', request_id: '3', error: { code: 'unknown_operation', message: expect.any(String) } },
    { type: 'operation.done', request_id: '4', error: { code: 'cancelled', message: expect.any(String) } },
  ]);
});

test('connects again after a loss, but not with a token that was refused', async () => {
  const { gateway, connect, states } = await startLink();
  const first = await connect('old');
  expect(await states(2)).toEqual(['connecting', 'registered']);
  first.socket.close(1012);
  const second = await gateway.accept();
  expect(await states(2)).toEqual(['disconnected', 'connecting']);
  second.socket.close(4001, 'invalid token');
  expect(await states(2)).toEqual(['disconnected', 'parked']);
  const third = await connect('new');
  expect(third.token).toBe('new');
  expect(await states(2)).toEqual(['connecting', 'registered']);
});

test('stays parked until a kick, whatever it is told meanwhile', async () => {
  const { gateway, link, connect, states } = await startLink();
  const { socket } = await connect('old');
  expect(await states(2)).toEqual(['connecting', 'registered']);
  const closed = new Promise((resolve) => socket.on('close', resolve));
  link.park('suspend');
  link.configure(gateway.url, 'new');
  await closed;
  link.kick();
  expect(await states(2)).toEqual(['parked', 'connecting']);
  expect((await gateway.accept()).token).toBe('new');
});

test('connects after a park that came while the gateway was about to answer', async () => {
  const { gateway, link, states } = await startLink();
  link.configure(gateway.url, 'token');
  const { socket, send, receive } = await gateway.accept();
  await receive('hello');
  const closed = new Promise((resolve) => socket.on('close', resolve));
  link.park('suspend');
  send({ type: 'registered', device_id: 'device' });
  await closed;
  link.kick();
  await gateway.accept();
  expect(await states(3)).toEqual(['connecting', 'parked', 'connecting']);
});

test('a connection that no longer answers is replaced when kicked, or after a silence', async () => {
  for (const silenceMs of [60_000, 20]) {
    const { gateway, link, connect, states } = await startLink({ silenceMs });
    const { socket } = await connect();
    expect(await states(2)).toEqual(['connecting', 'registered']);
    socket.pause(); // the connection stays open, but nothing is read
    if (silenceMs > 1000) link.kick();
    await gateway.accept();
    expect(await states(2)).toEqual(['disconnected', 'connecting']);
  }
});

test('an address or token that no handshake can carry is a loss like any other', async () => {
  const { gateway, link, events } = await startLink({ firstRetryMs: 60_000 });
  const targets: [string, string][] = [
    ['nonsense', 'token'],
    [gateway.url, 'to ken\n'],
    ['ws://127.0.0.1:1', 'token'],
  ];
  for (const [url, token] of targets) {
    link.configure(url, token);
    expect(await events.take()).toEqual({ type: 'state.connecting' });
    const { type, ...detail } = await events.take();
    expect(type).toBe('state.disconnected');
    expect(JSON.stringify(detail)).not.toContain('to ken');
  }
});
