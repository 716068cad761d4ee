import { once } from 'node:events';
import { mkdirSync, mkdtempSync, renameSync, rmSync, statSync } from 'node:fs';
import net from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterEach, expect, test, vi } from 'vitest';
import { type Launch, takeInstance } from './single-instance';

const folder = mkdtempSync(join(tmpdir(), 'vorn-instance-'));
const releases: (() => void)[] = [];

afterEach(() => {
  for (const release of releases.splice(0)) release();
  rmSync(folder, { recursive: true, force: true });
});

/** Starts an application. Returns the function that ends it, or the answer of the running one. */
async function launch(profileDir: string, name: string, heard: Launch[] = []) {
  const place = await takeInstance(profileDir, { argv: [name], cwd: '/' }, (launch) => {
    heard.push(launch);
    return `${name} runs`;
  });
  if (typeof place === 'function') releases.push(place);
  return place;
}

/** A folder of a disk that holds no sockets. */
const share = join(folder, 'share');
const { listen } = net.Server.prototype;
vi.spyOn(net.Server.prototype, 'listen').mockImplementation(function (this: net.Server, ...args: unknown[]) {
  if (!String(args[0]).startsWith(share)) return listen.apply(this, args as Parameters<typeof listen>);
  const error = Object.assign(new Error('operation not permitted'), { code: 'EPERM' });
  process.nextTick(() => this.emit('error', error));
  return this;
});

test.each([
  ['a usual profile', join(folder, 'profile')],
  ['a profile on a disk that holds no sockets', join(share, 'profile')],
  ['a profile whose path is too long for a socket', join(folder, 'long '.repeat(30), 'profile')],
])('of many launches at once one stays and hears the others: %s', async (_, profileDir) => {
  const heard: Launch[] = [];
  const all = await Promise.all(Array.from({ length: 20 }, (_, i) => launch(profileDir, `launch ${i}`, heard)));

  const first = all.findIndex((place) => typeof place === 'function');
  expect(all.filter((place) => place === `launch ${first} runs`)).toHaveLength(19);
  await vi.waitFor(() => expect(heard).toHaveLength(19));
  expect(new Set(heard.map(({ argv }) => argv[0]))).toHaveLength(19);
  expect(heard).not.toContainEqual({ argv: [`launch ${first}`], cwd: '/' });
});

test('a later launch takes the place of one that gave it up', async () => {
  const release = await launch(folder, 'first');
  if (typeof release === 'function') release();
  expect(await launch(folder, 'second')).toBeTypeOf('function');
});

test('a launch that is still being sent when the application gives up its place is not taken', async () => {
  const heard: Launch[] = [];
  const release = await launch(folder, 'first', heard);
  const socket = net.connect(join(folder, 'instance', 'socket'));
  const answer = text(socket);
  await once(socket, 'connect');
  await launch(folder, 'second', heard); // by now, the first has accepted both
  if (typeof release === 'function') release();
  socket.end(JSON.stringify({ argv: ['third'], cwd: '/' }));
  expect(await answer).toBe('');
  expect(heard.map(({ argv }) => argv)).toEqual([['second']]);
});

test('the socket of a killed process does not keep later launches out', async () => {
  const socket = join(folder, 'instance', 'socket');
  mkdirSync(join(folder, 'instance'), { recursive: true, mode: 0o755 });
  const killed = net.createServer();
  await new Promise<void>((resolve) => killed.listen(`${socket}-`, resolve));
  renameSync(`${socket}-`, socket); // closing a socket removes only the file with its original name
  await new Promise((resolve) => killed.close(resolve));

  expect(await launch(folder, 'first')).toBeTypeOf('function');
  expect(await launch(folder, 'second')).toBe('first runs');
  expect(statSync(join(folder, 'instance')).mode & 0o777).toBe(0o700);
});

test('what is longer than any command line is cut off', async () => {
  const heard: Launch[] = [];
  await launch(folder, 'first', heard);
  const socket = net.connect(join(folder, 'instance', 'socket'));
  socket.on('error', () => {}); // the connection is closed while it writes
  const closed = new Promise((resolve) => socket.on('close', resolve));
  for (let count = 0; count < 17; count++) socket.write(Buffer.alloc(1024 * 1024, 'x'));
  await closed;

  expect(await launch(folder, 'second', heard)).toBe('first runs');
  expect(heard).toHaveLength(1);
});
