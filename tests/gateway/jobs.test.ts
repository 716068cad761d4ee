/*
 * Streams the output of sample jobs, cancels them and deletes their threads, and compares what the
 * gateway then reports about output, triggers and notifications. Each test opens its own gateway
 * and finds its job through the title of a sample thread. A finished job gives an output that can
 * be compared byte for byte. A running one keeps its stream open, so those tests take a first
 * frame, end the job in some way, and only then read the rest.
 */
import { openGateway } from '@vorn/gateway/test-client';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { jobs, type VJob } from '@vorn/gateway-api/jobs';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { triggers } from '@vorn/gateway-api/triggers';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test, vi } from 'vitest';
import { openLiveClient } from './live-client';
import { findSample, signIn } from './sign-in';

/**
 * Goes from title to thread to job and takes the first job listed. It throws on an empty list, so
 * a test stops with the title in the message and not later on an undefined id.
 */
async function findJob(http: HttpPort, threadTitle: string): Promise<VJob> {
  const [job] = await jobs.list(http, { threadId: (await findSample(http, threadTitle)).id });
  if (!job) throw new Error(`"${threadTitle}" has no job.`);
  return job;
}

/**
 * Returns only when the stream ends, so on a running job it waits until something ends that job. A
 * stream from which `next()` has already taken a frame goes on after that frame.
 */
async function readAll<Item>(items: AsyncIterable<Item>): Promise<Item[]> {
  const read: Item[] = [];
  for await (const item of items) read.push(item);
  return read;
}

test('the output of a job is read whole, from a byte on, and again from the start', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  const job = await findJob(http, 'Why is the map slow on phones?');
  // Without an offset this reads from the start. `from` is where the first frame says it begins,
  // or undefined if no frame came.
  const read = async (offset?: number) => {
    const frames = await readAll(jobs.streamOutputFrames(http, job.id, { offset }));
    return { from: frames[0]?.offset, text: frames.map(({ text }) => text).join('') };
  };
  // The chunks are joined as bytes before they are decoded, because a chunk may end in the middle
  // of a letter. The length in bytes is also what the job's record has to state.
  const whole = Buffer.concat(await readAll(jobs.streamOutput(http, job.id)));
  expect(job).toMatchObject({ status: 'completed', outputRecord: { stdoutTotalBytes: whole.length } });
  expect(await read()).toEqual({ from: 0, text: whole.toString() });

  // "ö" takes two bytes in UTF-8. If the first is byte 10, `insideLetter` is 11: reading from 10
  // gives the whole letter, while reading from 11 skips the half letter and starts at 12.
  const insideLetter = whole.indexOf('ö') + 1;
  expect(await read(insideLetter - 1)).toEqual({
    from: insideLetter - 1,
    text: whole.toString('utf8', insideLetter - 1),
  });
  expect(await read(insideLetter)).toEqual({ from: insideLetter + 1, text: whole.toString('utf8', insideLetter + 1) });
  // An offset right at the end is no error. It yields no frames at all.
  expect(await read(whole.length)).toEqual({ from: undefined, text: '' });
  expect(await read()).toEqual({ from: 0, text: whole.toString() });
  await expect(readAll(jobs.streamOutput(http, crypto.randomUUID()))).rejects.toMatchObject({
    code: 'JOB_NOT_FOUND',
  });
});

test('the output of a job that runs stays open until it is cancelled', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  const running = await findJob(http, 'Preview of the new start page');
  expect(await jobs.list(http, { status: ['running', 'pending'] })).toEqual([running]);
  // A function, as the triggers have to be fetched anew after the job is cancelled.
  const watches = async () => triggers.list(http, { threadId: running.originThreadId ?? '' });
  expect(await watches()).toMatchObject([{ status: 'armed', jobWatch: { jobHandle: 'preview' } }]);
  const output = jobs.streamOutputFrames(http, running.id);
  expect((await output.next()).value).toMatchObject({ offset: 0, text: 'ready in 412 ms\n' });

  expect(await jobs.cancel(http, running.id)).toMatchObject({ status: 'cancelled', endedAt: expect.any(String) });
  // This has to come after the cancel, since the stream doesn't end before the job does.
  const rest = await readAll(output);
  expect(rest.at(-1)?.text).toBe('watching for changes …\n');
  expect(await watches()).toMatchObject([{ status: 'cancelled' }]);
  const ended = await jobs.get(http, running.id);
  // Cancelling a job that has ended changes nothing: the answer equals the job as fetched before,
  // `endedAt` included.
  expect(await jobs.cancel(http, running.id)).toEqual(ended);
  const { events } = await threads.listEvents(http, running.originThreadId ?? '', { limit: 200 });
  const wakeUp = events.map(parseThreadEvent).findLast((event) => event?.type === 'trigger.delivered');
  expect(wakeUp).toMatchObject({ payload: { source: 'job_finished', text: 'Job "preview" cancelled.' } });
});

test('output that broke off with the connection goes on with the next one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const url = await openGateway({ samples: true });
  const { client, state } = await openLiveClient(url);
  await expect.poll(() => state().notificationConnected).toBe(true);
  const { http } = await signIn(url);
  const { id } = await findJob(http, 'Preview of the new start page');
  await client.call('POST', '/_faults', { match: '^GET /api/jobs/.*/output', closeCode: 1006 });
  state().subscribeJobOutput(id);
  // The spy also serves as a signal: once the error is logged, the first stream has failed, and
  // only then is the notification socket broken off.
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledWith('subscribeJobOutput', expect.anything()));
  await client.call('POST', '/_faults', { match: '/ws/notifications', closeCode: 1006 });
  await expect.poll(() => state().jobOutputs.get(id)).toMatch(/^ready in 412 ms/);
});

test('what goes on in the background ends with its thread', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  const running = await findJob(http, 'Preview of the new start page');
  const news = client.connect('/ws/notifications');
  await news.until(({ type }) => type === 'connected');
  const output = jobs.streamOutputFrames(http, running.id);
  await output.next();
  await workspaces.batchDelete(http, [running.originThreadId ?? '']);
  // That this returns is the check. A stream left open would hold the test until it times out.
  await readAll(output);
  await news.until(({ job }) => job?.id === running.id && job.status === 'cancelled');
  await news.until(({ trigger }) => trigger?.task_id === running.originThreadId && trigger.status === 'cancelled');
  expect(await jobs.list(http, { status: ['running'] })).toEqual([]);
});
