/*
 * Tests the cloud machine that a gateway lends to a person, with the built toolbox running as a
 * real process on this computer. `openWorker` starts a gateway, signs in and waits until the
 * worker is online. The tests then use its files, shell, jobs and git, partly directly and partly
 * through an agent that is told what to do by the prompt.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/start-gateway';
import { send } from '@vorn/gateway/test-client';
import { devices, type VDevice } from '@vorn/gateway-api/devices';
import { jobs } from '@vorn/gateway-api/jobs';
import { createFetchPlatform, RestClient } from '@vorn/gateway-api/rest-client';
import { ToolResultMetadataSchema } from '@vorn/gateway-api/tool-result-metadata';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { fsList, fsRead, fsWrite } from '@vorn/toolbox-protocol/files';
import { git } from '@vorn/toolbox-protocol/git';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { buildParts } from '../../scripts/build.mjs';
import { signIn } from './sign-in';

// The gateway is started with the built file in `out/toolbox`, so this has to be finished before
// the first test.
beforeAll(() => buildParts(['toolbox']));

/** Signs a person in, and returns the cloud machine that the service lends them. */
async function openWorker() {
  const toolbox = join(import.meta.dirname, '../../out/toolbox/index.js');
  const gateway = await startGateway({ port: 0, data: 'memory', toolbox });
  onTestFinished(gateway.close);
  const { http, client, config } = await signIn(gateway.url);
  const rest = new RestClient(createFetchPlatform(config));
  // The file and git functions are given a device id but no client. They send their calls through
  // what is installed here, so it must come before the first of them.
  installDeviceOpsPlatform({ json: (...call) => rest.json(...call), rest: config });

  // Throws instead of returning nothing, because `vi.waitFor` tries again only after an error.
  const find = async (isOnline: boolean): Promise<VDevice> => {
    const worker = (await devices.list(http)).find((device) => device.isWorker && device.isOnline === isOnline);
    if (!worker) throw new Error(`No worker is ${isOnline ? 'online' : 'offline'}.`);
    return worker;
  };
  const { deviceId } = await vi.waitFor(() => find(true));
  const run = async (command: string): Promise<string> => {
    const path = `/api/devices/${deviceId}/proc/proc.bash`;
    const { body } = await client.call('POST', path, { version: 2, input: { command } });
    // Only the first segment of the output is read, so this suits commands that print a little,
    // and fails for one that prints nothing.
    return body.output.segments[0].text.trim();
  };
  return { gateway, http, client, deviceId, find, run };
}

test('a cloud worker has a home of its own, comes back when it is killed, and ends with the gateway', async () => {
  const { gateway, deviceId, find, run } = await openWorker();
  const home = await run('cd && pwd');
  expect(await fsWrite(deviceId, { path: '~/notes/a.md', content: 'hello' })).toMatchObject({
    path: join(home, 'notes/a.md'),
  });
  const everything = { path: '.', includeHidden: true };
  // Arrays must match in length, so apart from the note just written the home has to be empty,
  // hidden files included.
  expect(await fsList(deviceId, everything)).toMatchObject({ entries: [{ path: 'notes' }, { path: 'notes/a.md' }] });

  // The parent of the shell is the program that runs the worker's commands. It runs on this
  // computer, so its process can be killed from here.
  const program = Number(await run('echo $PPID'));
  process.kill(program, 'SIGKILL');
  // The worker has to be seen offline first. Otherwise the next wait could be met by the old
  // state, before the gateway has noticed the kill.
  await vi.waitFor(() => find(false));
  await vi.waitFor(() => find(true));
  expect(await fsRead(deviceId, { path: 'notes/a.md' })).toMatchObject({ content: 'hello' });

  // The worker came back as a new process, so its number must be asked for again.
  const next = Number(await run('echo $PPID'));
  // The gateway is closed once more when the test finishes, so `close` has to bear a second call.
  await gateway.close();
  // Signal 0 only asks whether the process exists, and ESRCH says that it doesn't. Nothing waits
  // here, so the worker must be gone by the time `close` resolves.
  expect(() => process.kill(next, 0)).toThrow('ESRCH');
  expect(existsSync(home)).toBe(false);
});

test('the agent edits a file line by line, and opens what is asked for', async () => {
  const { client, deviceId } = await openWorker();
  // The file is read right after this, which relies on `startThread` resolving only when the agent
  // has done its work.
  await client.startThread('revise 20');
  const { content } = (await fsRead(deviceId, { path: 'vorn-list.md' })) as { content: string };
  expect(content).toBe(Array.from({ length: 20 }, (_, index) => `- part ${index + 1}: done\n`).join(''));

  const threadId = await client.startThread('open vorn-list.md . picture');
  const { events } = (await client.call('GET', `/api/tasks/${threadId}/events?limit=200`)).body;
  // Events whose metadata can't be parsed, or is of another type, add nothing, so the targets
  // remain in the order of the prompt.
  const targets = events.flatMap((event: { payload: { result_metadata?: unknown } }) => {
    const result = ToolResultMetadataSchema.safeParse(event.payload.result_metadata).data;
    return result?.type === 'open' ? result.target : [];
  });
  expect(targets).toMatchObject([
    { surface: 'file', deviceId, path: expect.stringMatching(/^\/.*\/vorn-list.md$/) },
    { surface: 'directory', deviceId, path: expect.stringMatching(/^\//) },
    { surface: 'blob', name: 'coast.svg', mimeType: 'image/svg+xml' },
  ]);
});

test('the agent writes a file, and a command that takes long wakes it when it is done', async () => {
  const { http, client, deviceId } = await openWorker();
  await client.startThread('note buy bread');
  await client.startThread('note buy milk');
  // Both threads write to the same file of the device, and the second adds its line without
  // replacing the first.
  expect(await fsRead(deviceId, { path: 'vorn-note.md' })).toMatchObject({
    content: '- note buy bread\n- note buy milk\n',
  });

  const threadId = await client.startThread('command');
  const [job] = await jobs.list(http, { threadId });
  if (!job) throw new Error('The command is no job.');
  let output = '';
  // A frame may end in the middle of a line, so the text is joined before the lines are looked
  // for.
  for await (const { text } of jobs.streamOutputFrames(http, job.id)) output += text;
  // Comparing the whole list finds a missing, doubled or misplaced line among the 5000.
  expect(output.match(/line \d+/g)).toEqual(Array.from({ length: 5000 }, (_, index) => `line ${index + 1}`));
  const { events } = (await client.call('GET', `/api/tasks/${threadId}/events?limit=200`)).body;
  const wakeUp = events.find(({ type }: { type: string }) => type === 'trigger.delivered');
  expect(wakeUp).toMatchObject({ payload: { source: 'job_finished', trigger_id: job.id } });
});

test('the agent makes a repository, commits what it is told to, and a device can lack git', async () => {
  const { gateway, client, deviceId } = await openWorker();
  const threadId = await client.startThread('repository worker');
  const { task } = (await client.call('GET', `/api/tasks/${threadId}`)).body;
  const [{ workdir: path }] = task.participants;
  // Gives one line for each changed file, where the staged state goes before the unstaged one. If
  // there is no working tree to report, it returns the name of the variant, which the last check
  // relies on.
  const changes = async () => {
    const result = await git.workingTree(deviceId, { path, patchBudgetBytes: 0 });
    if (result.variant !== 'working_tree') return result.variant;
    return result.entries.map((entry) => `${entry.staged ?? entry.unstaged} ${entry.path}`);
  };
  expect(await changes()).toEqual([
    'modified berths.ts',
    'deleted prices.md',
    'renamed weather.ts',
    'untracked queue.ts',
  ]);
  // An empty object matches any commit, so this demands exactly six, of which the second is a
  // merge with two parents.
  expect(await git.logPage(deviceId, { path })).toMatchObject({
    tips: [{ name: 'main' }, { name: 'origin/main' }],
    commits: [{ subject: 'Say whom to ask' }, { parents: [{}, {}] }, {}, {}, {}, {}],
  });

  await client.call('POST', `/api/tasks/${threadId}/messages`, { prompt: 'run git add . && git commit -m "Tidy up"' });
  // The answer to the message may come before the command has run, so the changes are asked for
  // until none are left.
  await expect.poll(changes).toEqual([]);
  const lacks = { device: 'worker', withoutGit: true };
  expect(await send(`${gateway.url}/_devices`, 'POST', lacks)).toMatchObject({ status: 204 });
  expect(await changes()).toBe('git_unavailable');
});
