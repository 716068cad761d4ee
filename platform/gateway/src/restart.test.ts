/*
 * Builds the gateway, runs it as a separate process, kills it while 30 messages are being sent and
 * starts it again on the same state folder. What the first process confirmed must then be found in
 * the second, in a log whose numbering has no gaps and goes on after the restart.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TestClient } from './test-client';

const folder = mkdtempSync(join(tmpdir(), 'vorn-gateway-'));
const running: ChildProcess[] = [];

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, 'index.ts'),
      outDir: folder,
      target: 'node20',
      rollupOptions: { output: { entryFileNames: 'gateway.mjs' } },
    },
  });
});

afterAll(() => {
  for (const gateway of running) gateway.kill('SIGKILL');
  rmSync(folder, { recursive: true });
});

async function start() {
  // Port 0 lets the system pick a free port. Both starts use the same state folder, which is how
  // the second process finds the data of the first.
  const args = [join(folder, 'gateway.mjs'), '--port', '0', '--data', join(folder, 'state'), '--supervised', '--empty'];
  const gateway = spawn(process.execPath, args, { stdio: ['pipe', 'pipe', 'inherit'] });
  running.push(gateway);
  const [line] = await once(gateway.stdout, 'data');
  return { gateway, url: `http://127.0.0.1:${JSON.parse(line).port}` };
}

test('a gateway that is killed has kept what it confirmed, and its logs go on', async () => {
  const first = await start();
  const client = await TestClient.signIn(first.url);
  const id = await client.startThread('Hello');
  const confirmed: string[] = [];
  const sends = Array.from({ length: 30 }, async (_, index) => {
    const client_event_id = crypto.randomUUID();
    await client.call('POST', `/api/tasks/${id}/messages`, { prompt: `message ${index}`, client_event_id });
    confirmed.push(client_event_id);
    if (confirmed.length === 10) first.gateway.kill('SIGKILL');
  });
  // Sends that the kill cuts off may reject, which is expected here; Promise.all would fail the
  // test.
  await Promise.allSettled(sends);
  expect(confirmed.length).toBeGreaterThanOrEqual(10);

  const back = client.at((await start()).url);
  const feed = back.connect(`/ws/tasks/${id}`);
  const { task, head_seq, queued_messages } = await feed.until(({ type }) => type === 'connected');
  expect(task.status).toBe('failed');
  const { events } = (await back.call('GET', `/api/tasks/${id}/events`)).body;
  // Numbers start at 0 and head_seq is the last one, so a head_seq of 4 asks for 0, 1, 2, 3, 4.
  expect(events.map(({ seq }: { seq: number }) => seq)).toEqual([...Array(head_seq + 1).keys()]);
  const recorded = events.map((event: { event_id: string }) => event.event_id);
  const waiting = queued_messages.map((message: { id: string }) => message.id);
  // A confirmed message may be in the log or still in the queue. Extra ids are allowed, since a
  // message can be saved without its confirmation getting out before the kill.
  expect([...recorded, ...waiting]).toEqual(expect.arrayContaining(confirmed));

  await back.call('POST', `/api/tasks/${id}/messages`, { prompt: 'Go on' });
  expect(await feed.until(({ durable }) => durable)).toMatchObject({ type: 'user.message', seq: head_seq + 1 });
});
