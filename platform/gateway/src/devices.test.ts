/*
 * Plays both ends of the gateway: a client that starts threads or calls operations over HTTP, and
 * a toolbox that answers for the device. A test typically starts a call without awaiting it, waits
 * for the `operation.run` frame at the toolbox, replies under the same `request_id`, and then
 * looks at what the client got. The later tests disturb this path by disconnecting, aborting,
 * simulating trouble or making the state file unwritable.
 */
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openGateway, send, TestClient } from './test-client';

const listing = { variant: 'entries', entries: [{ path: 'notes.txt', file_type: 'file' }] };

test('the agent looks at the folder through the device', async () => {
  const client = await TestClient.signIn(await openGateway());
  const toolbox = await client.connectToolbox();
  // Not awaited until the device has answered. The promise gives the id under which the events are
  // read below.
  const thread = client.startThread('What is here?');
  const run = await toolbox.until(({ type }) => type === 'operation.run');
  // This thread names no project, so the work happens in the home folder, `~`.
  expect(run).toMatchObject({ operation: 'fs.list', version: 2, workdir: '~', input: { path: '.' } });
  toolbox.send({ type: 'operation.done', request_id: run.request_id, result: listing });

  const { body } = await client.call('GET', `/api/tasks/${await thread}/events`);
  // The slice covers the events at index 3 to 6. The one at index 2 is the parent of the tool
  // calls, which ties the run to what caused it.
  expect(body.events.slice(3, 7)).toMatchObject([
    { type: 'agent.tool_calls', parent_event_id: body.events[2].event_id },
    { type: 'tool.dispatched', payload: { target: { type: 'single', device_id: client.deviceId } } },
    { type: 'tool.completed', payload: { outcome: 'success', result: 'notes.txt' } },
    { type: 'agent.message', payload: { text: expect.stringContaining('notes.txt') } },
  ]);
});

test('the agent works where the project lies on the device', async () => {
  const client = await TestClient.signIn(await openGateway());
  const toolbox = await client.connectToolbox();
  const devices = [{ device_id: client.deviceId, workdir: '~/garden' }];
  const { project } = (await client.call('POST', '/api/projects', { name: 'Garden', devices })).body;
  // The prompt is the same as in the first test, so the project alone accounts for the other
  // folder.
  await client.call('POST', '/api/tasks', { id: crypto.randomUUID(), project_id: project.id, prompt: 'What is here?' });
  expect(await toolbox.until(({ type }) => type === 'operation.run')).toMatchObject({ workdir: '~/garden' });
});

test('the agent works on another device when only that one has the project', async () => {
  const gateway = await openGateway();
  // Two sign-ins at one gateway give two devices. The thread starts from `here`, while the project
  // has a folder on `there` alone.
  const [here, there] = [await TestClient.signIn(gateway), await TestClient.signIn(gateway)];
  const toolboxes = [await here.connectToolbox(), await there.connectToolbox()];
  const devices = [{ device_id: there.deviceId, workdir: '~/garden' }];
  const { project } = (await here.call('POST', '/api/projects', { name: 'Garden', devices })).body;
  await here.call('POST', '/api/tasks', { id: crypto.randomUUID(), project_id: project.id, prompt: 'What is here?' });
  // Both devices are watched, and the first to be asked decides. A run sent to the wrong device
  // would win the race without the project's folder and fail the test.
  const runs = toolboxes.map((toolbox) => toolbox.until(({ type }) => type === 'operation.run'));
  expect(await Promise.race(runs)).toMatchObject({ workdir: '~/garden' });
});

test('an operation is relayed while the device is connected', async () => {
  const client = await TestClient.signIn(await openGateway());
  const toolbox = await client.connectToolbox();
  // The version is 2 for each operation, which suits `fs.list`. `fs.read` gets 501 with it,
  // although the device is connected.
  const call = (operation: string) =>
    client.call('POST', `/api/devices/${client.deviceId}/fs/${operation}`, { version: 2, input: { path: '.' } });
  const offline = { status: 503, body: { detail: { code: 'DEVICE_OFFLINE', retryable: false } } };

  const answered = call('fs.list');
  const run = await toolbox.until(({ type }) => type === 'operation.run');
  toolbox.send({ type: 'operation.done', request_id: run.request_id, result: listing });
  expect((await answered).body).toEqual(listing);
  expect(await call('fs.read')).toMatchObject({ status: 501, body: { detail: { code: 'OPERATION_UNSUPPORTED' } } });

  // Left open on purpose, so that the device disconnects in the middle of an operation.
  const interrupted = call('fs.list');
  // The id is compared so that the first run, already answered, can't be taken for this one.
  await toolbox.until(({ type, request_id }) => type === 'operation.run' && request_id !== run.request_id);
  toolbox.close();
  expect(await interrupted).toMatchObject(offline);
  // A call made after the disconnect fails just like the interrupted one, and neither waits for
  // the device to return.
  expect(await call('fs.list')).toMatchObject(offline);
  expect((await client.call('GET', '/api/devices')).body.devices).toMatchObject([
    { device_id: client.deviceId, slug: 'my-box', is_online: false },
  ]);
});

test('an operation ends when its caller leaves', async () => {
  const client = await TestClient.signIn(await openGateway());
  const toolbox = await client.connectToolbox();
  const caller = new AbortController();
  const call = client.call(
    'POST',
    `/api/devices/${client.deviceId}/fs/fs.list`,
    { version: 2, input: {} },
    caller.signal,
  );
  // The caller may leave only once the operation has reached the device; before that there would
  // be nothing to cancel.
  const { request_id } = await toolbox.until(({ type }) => type === 'operation.run');
  caller.abort();
  await expect(call).rejects.toThrow();
  await toolbox.until((frame) => frame.type === 'operation.cancel' && frame.request_id === request_id);
});

test('a device can be made slow, old and offline, and well again', async () => {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  const toolbox = await client.connectToolbox();
  // Counts what really reaches the device, to tell calls that the gateway refuses from calls that
  // it passes on.
  let runs = 0;
  toolbox.onFrame(({ type }) => {
    if (type === 'operation.run') runs++;
  });
  const list = () =>
    client.call('POST', `/api/devices/${client.deviceId}/fs/fs.list`, { version: 2, input: { path: '.' } });
  // `trouble` is spread last, so it can also replace the device's name, as the last line of this
  // test does.
  const suffer = (trouble: object) => send(`${url}/_devices`, 'POST', { device: 'my-box', ...trouble });
  const isOnline = async () => (await client.call('GET', '/api/devices')).body.devices[0].is_online;

  // The pattern fits an operation with its version, such as `fs.list:2`. The device stays
  // connected but seems too old for the call.
  await suffer({ lacks: ':2$' });
  expect(await list()).toMatchObject({ status: 501, body: { detail: { code: 'OPERATION_UNSUPPORTED' } } });
  // Replaces the earlier trouble instead of adding to it: the listing gets through again, only
  // later.
  await suffer({ delayMs: 100 });
  const start = Date.now();
  const late = list();
  await toolbox.until(({ type }) => type === 'operation.run');
  // One millisecond less than the delay, since timers and the clock round differently.
  expect(Date.now() - start).toBeGreaterThanOrEqual(99);

  await suffer({ offline: true });
  // `late` is already waiting at the device and `list()` is new. Going offline must end both.
  for (const answer of [late, list()]) {
    expect(await answer).toMatchObject({ status: 503, body: { detail: { code: 'DEVICE_OFFLINE' } } });
  }
  // Of the three listings, the first got 501 and the third found the device offline, so only the
  // second was run.
  expect([await isOnline(), runs]).toEqual([false, 1]);
  await send(`${url}/_devices`, 'DELETE');
  // The toolbox never reconnected: its connection outlasted the simulated absence.
  expect(await isOnline()).toBe(true);
  expect(await suffer({ device: 'nobody' })).toMatchObject({ status: 404 });
});

test('a device may leave while nothing can be written', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-gateway-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const data = join(folder, 'state');
  const client = await TestClient.signIn(await openGateway({ data }));
  const toolbox = await client.connectToolbox();
  // Silences the expected complaint, and also shows when the failed write has happened.
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  appendFileSync(data, 'from elsewhere'); // the store refuses to write after a change by somebody else
  toolbox.close();
  await expect.poll(() => complaint).toHaveBeenCalled();
  // A failed write on disconnect must not take the gateway down with it.
  expect(await client.call('GET', '/api/session')).toMatchObject({ status: 200 });
});
