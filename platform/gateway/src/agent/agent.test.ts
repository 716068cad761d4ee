/*
 * Runs the scripted agent inside a whole gateway and checks what clients and devices get to see of
 * it. A stage joins a gateway, a signed-in client and a device socket to one driven clock; a test
 * begins a thread with a prompt that names a scenario, advances the clock, and then compares the
 * stored events, the live frames and the tasks or jobs. Scenarios move on as the clock is
 * advanced, so the advance has to come before the reading, and a prompt has to be open before it
 * can be answered. Tests of a restart keep their data in a folder and start a second gateway on it
 * with the same clock.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { expect, onTestFinished, test } from 'vitest';
import { connectInProcess } from '../in-process';
import type { Time } from '../server/clock';
import { startGateway } from '../start-gateway';
import { TestClient, type TestSocket } from '../test-client';
import { answerAsDevice, operations } from '../test-device';

/** Opens a gateway with a clock and ids that the test controls, and signs in a user with a device. */
async function openStage({ clock = createDrivenClock(), data = 'memory', isPlayed = true } = {}) {
  // A fixed seed gives each stage the same sequence. It must not be 0, which the multiplication
  // would never leave. From 7 the first state is 7 * 48271 = 337897, so the first result is about
  // 0.00016; results stay strictly between 0 and 1.
  let state = 7;
  const random = () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
  const gateway = await startGateway({ port: 0, data, clock, random });
  // Closes the gateway even when the test fails. Some tests close it themselves before, so a
  // second close has to do no harm.
  onTestFinished(gateway.close);
  const client = await TestClient.signIn(gateway.url, 0, connectInProcess(gateway));
  const toolbox = await client.connectToolbox(operations);
  // Without this, operations stay unanswered until the test itself sends their output and their
  // end.
  if (isPlayed) playDevice(toolbox, clock);

  return {
    clock,
    gateway,
    client,
    toolbox,
    // The task is created before the feed is opened, because the feed's address needs an existing
    // task. What was recorded up to then is therefore in the log but not among the live events.
    async begin(prompt: string, id: string = crypto.randomUUID()) {
      await client.call('POST', '/api/tasks', { id, prompt });
      return { id, feed: client.connect(`/ws/tasks/${id}`) };
    },
    // Takes the first open prompt. If the agent isn't waiting for one, reading its id throws, so
    // the clock must first be advanced far enough for the question to come up.
    async answer(id: string, response: object) {
      const [prompt] = (await client.call('GET', `/api/tasks/${id}`)).body.pending_prompts;
      await client.call('POST', `/api/tasks/${id}/prompts`, { prompt_id: prompt.prompt_id, response });
    },
    async eventsOf(id: string) {
      return (await client.call('GET', `/api/tasks/${id}/events?limit=1000`)).body.events;
    },
  };
}

/**
 * The device gets the stage's own timer function, so what it delays also waits for the test to
 * advance the clock.
 */
function playDevice(toolbox: TestSocket, { after }: Time) {
  toolbox.onFrame((frame) => answerAsDevice(frame, { send: (answer) => toolbox.send(answer), after }));
}

/**
 * Event types that are left out when a log is boiled down to its story, so that the stories below
 * show only what sets a scenario apart.
 */
const everyScenarioHas = ['user.message', 'agent.message', 'agent.tool_calls', 'tool.dispatched', 'tool.completed'];
const isDurable = (frame: { durable?: boolean }) => frame.durable;

/** What happens to the thread in each scenario, and with which answer of the user. */
const scenarios: [name: string, story: string, response?: object][] = [
  ['write', 'running completed'],
  ['rewrite', 'running completed'],
  ['tools', 'running completed'],
  ['note', 'running completed'],
  ['open', 'running completed'],
  ['calls', 'running completed'],
  ['calls failed silent', 'running completed'],
  ['twenty', 'running completed'],
  ['cards', 'running completed'],
  ['cards slow', 'running completed'],
  ['cards failed', 'running completed'],
  ['sleep 5', 'running completed'],
  [
    'consent',
    'running tool.approval_requested suspended tool.approval_resolved running completed',
    { action: 'allow' },
  ],
  ['error', 'running failed'],
  ['model', 'running completed'],
  ['compact', 'running compaction.marker completed'],
  [
    'approvals',
    'running tool.approval_requested suspended tool.approval_resolved running completed',
    { action: 'allow' },
  ],
  [
    'questions',
    'running ask_user.requested suspended ask_user.answered running completed',
    { answers: ['Green', ['English', 'German'], null] },
  ],
  [
    'connect',
    'running integration_connect.requested suspended integration_connect.answered running completed',
    { status: 'cancelled' },
  ],
  ['subagent', 'running suspended trigger.delivered running completed'],
  ['goal', 'running goal.changed goal.changed goal.changed goal.changed goal.changed completed'],
  ['timer', 'running completed trigger.delivered running completed'],
];

test.each(scenarios)('"%s" plays to its end, live as in the log', async (name, story, response) => {
  const { clock, begin, answer, eventsOf } = await openStage();
  const { id, feed } = await begin(name);
  // Five seconds have to bring the scenario to its question, if it has one. The answer must come
  // before the longer wait, which then covers the rest of the turn and timers that go off after
  // it.
  await clock.advanceAsync(5000);
  if (response) await answer(id, response);
  await clock.advanceAsync(15_000);

  const events = await eventsOf(id);
  // A status change is told by its new status, any other event by its type. For "compact" that
  // gives "running", then "compaction.marker", which has no new status, then "completed".
  const told = events
    .filter(({ type }: { type: string }) => !everyScenarioHas.includes(type))
    .map(({ type, payload }: { type: string; payload: { to_status: string } }) => payload.to_status ?? type);
  expect(told.join(' ')).toBe(story);
  // The first frame describes the connection: how far the log and the channel had come when the
  // feed was opened.
  const [connected, ...frames] = feed.frames;
  const live = frames.filter(isDurable);
  // Log positions count from 0. With a head of 1, events 0 and 1 were recorded before the
  // connection, and the live ones must equal the log from index 2. The channel number is taken off
  // first because the log doesn't have it.
  expect(live.map(({ channel_seq, ...event }) => event)).toEqual(events.slice(connected.head_seq + 1));
  // Durable frames are numbered without a gap: after a connection at 4 come 5, 6 and 7. A lost or
  // doubled frame would break the row.
  expect(live.map(({ channel_seq }) => channel_seq)).toEqual(live.map((_, index) => connected.channel_seq + 1 + index));
  // Both a frame that can't be parsed and one of an unknown type count as unknown. Comparing the
  // leftovers with an empty list makes a failure print the frames themselves.
  const isKnown = (frame: unknown) => (parseThreadEvent(frame)?.type ?? '__unknown__') !== '__unknown__';
  expect([...events, ...frames].filter((frame) => !isKnown(frame))).toEqual([]);
});

test('a device that wants to be asked runs no tool before', async () => {
  const { clock, client, toolbox, begin, answer } = await openStage();
  // The policy has to be in place before the thread begins, or the tool could run without a
  // question.
  await client.call('PATCH', `/api/devices/${client.deviceId}`, { tool_approval_policy: 'always_ask' });
  const { id } = await begin('look');
  const hasRun = () => toolbox.frames.some(({ type }) => type === 'operation.run');
  await clock.advanceAsync(5000);
  expect(hasRun()).toBe(false);
  await answer(id, { action: 'allow' });
  await clock.advanceAsync(5000);
  // Shows that the tool does run once it is allowed, so the check before it didn't pass merely
  // because nothing would ever run.
  expect(hasRun()).toBe(true);
});

test('a tool runs on the device that people are told of before, and on no other', async () => {
  const { clock, toolbox, begin, answer, eventsOf } = await openStage();
  // Allows whatever the scenario asks, and returns what people were shown next to how the tool
  // ended.
  const callsOf = async (message: string) => {
    const { id } = await begin(message);
    await clock.advanceAsync(5000);
    await answer(id, { action: 'allow' });
    await clock.advanceAsync(5000);
    const events = await eventsOf(id);
    const payloadOf = (type: string) => events.find((event: { type: string }) => event.type === type)?.payload;
    return { asked: payloadOf('tool.approval_requested'), done: payloadOf('tool.completed') };
  };
  expect((await callsOf('approval')).asked).toMatchObject({ tools: [{ input: { device: 'my-box', path: '~' } }] });
  const runs = () => toolbox.frames.filter(({ type }) => type === 'operation.run');
  expect(runs()).toMatchObject([{ operation: 'fs.list' }]);
  // The device's name serves to pick the device and is shown to people, but it isn't handed on to
  // the operation.
  expect(runs()[0]).not.toHaveProperty('input.device');

  const { done } = await callsOf('consent bash {"command": "date", "device": "lighthouse"}');
  expect(done).toMatchObject({ outcome: 'error' });
  // The count goes over both threads. It is still the 1 from the first, so an allowed call for
  // "lighthouse" wasn't passed to the connected device instead.
  expect(runs()).toHaveLength(1);
});

test('a run can be repeated exactly', async () => {
  const play = async () => {
    const { clock, client, begin, answer } = await openStage();
    // A fixed id, because the default is a new random one for each thread and would make the two
    // plays differ. The clock and the random numbers start afresh with each stage.
    const { id, feed } = await begin('approvals', '5a5f9d0e-7a5c-4d3a-8f60-2d1c6f1b9a01');
    await clock.advanceAsync(1000);
    await answer(id, { action: 'deny' });
    await clock.advanceAsync(1000);
    // The device's id is evened out, so that the comparison rests on what the agent did.
    return JSON.stringify(feed.frames).replaceAll(client.deviceId, 'this device');
  };
  expect(await play()).toBe(await play());
});

test('the agent can be cancelled at any moment, and spoken to again', async () => {
  const { clock, client, begin } = await openStage();
  for (const name of ['approvals', 'question', 'command', 'subagent', 'goal']) {
    // Five scenarios at six moments make 30 threads on one stage. The moments are meant to hit the
    // agent before its first step, between steps and while it waits.
    for (const moment of [0, 40, 130, 260, 700, 1500]) {
      const { id } = await begin(name);
      const read = async () => (await client.call('GET', `/api/tasks/${id}`)).body;
      await clock.advanceAsync(moment);
      // A turn that has already ended must keep its status, so this is read before the cancel and
      // not after it.
      const wasOver = (await read()).task.status === 'completed';
      await client.call('POST', `/api/tasks/${id}/cancel`);
      // Cancelling only signals a run that is under way. The new status is written when the run
      // breaks off, which needs time to pass.
      await clock.advanceAsync(2000);
      const { task, pending_prompts } = await read();
      // The name and the moment stand on both sides only so that a failure tells which of the 30
      // cases it was.
      expect([name, moment, task.status, pending_prompts]).toEqual([
        name,
        moment,
        wasOver ? 'completed' : 'cancelled',
        [],
      ]);
      const { children } = (await client.call('GET', `/api/tasks/${id}/children`)).body;
      for (const { status } of children) expect(status).toMatch(/^(cancelled|completed)$/);

      // "error" ends in "failed", a status that the cancelled or completed turn can't have left
      // behind. Seeing it proves that a new turn was played.
      await client.call('POST', `/api/tasks/${id}/messages`, { prompt: 'error' });
      await clock.advanceAsync(200);
      expect((await read()).task.status).toBe('failed');
    }
  }
});

test('a command that takes long becomes a job, which ends with its process and the process with it', async () => {
  const { clock, client, toolbox, begin, eventsOf } = await openStage({ isPlayed: false });
  const startCommand = async () => {
    const { id } = await begin('command');
    await clock.advanceAsync(300);
    // The last such request is the right one, because this helper runs twice on the same socket.
    const { request_id } = toolbox.frames.findLast(({ operation }) => operation === 'proc.bash');
    const print = (output: string) => toolbox.send({ type: 'operation.output', request_id, channel: 'stdout', output });
    print('first\n');
    // Within these two seconds the command turns into a job, so one line is printed before the
    // change and one after it. The output must hold both.
    await clock.advanceAsync(2000);
    print('second\n');
    const [job] = (await client.call('GET', `/api/jobs?task_id=${id}`)).body.jobs;
    return { id, request_id, job };
  };

  const { id, request_id, job } = await startCommand();
  // Not awaited yet: the request is made while the process still runs, and its body is read after
  // the process has ended.
  const whole = client.call('GET', `/api/jobs/${job.id}/output`);
  toolbox.send({ type: 'operation.done', request_id, result: { variant: 'exited', exit_code: 3 } });
  expect((await whole).body).toBe('first\nsecond\n');
  await clock.advanceAsync(1000);
  // Exit code 3 makes the job a failed one. The 13 bytes are "first" and "second" with their line
  // breaks, 6 + 7.
  expect((await client.call('GET', `/api/jobs/${job.id}`)).body.job).toMatchObject({
    status: 'failed',
    inner: { result_metadata: { exit_code: 3 } },
    output_record: { stdout_total_bytes: 13 },
  });
  const events = await eventsOf(id);
  // The tool call ended when the job was spawned, so its result names the job's handle and not the
  // exit code.
  expect(events.find(({ type }: { type: string }) => type === 'tool.completed').payload.result_metadata).toEqual({
    type: 'spawn_job',
    handle: job.handle,
  });
  // The end of the job wakes the thread, which had gone on without it, for one more turn.
  expect(events.slice(-4)).toMatchObject([
    { type: 'trigger.delivered', payload: { source: 'job_finished', trigger_id: job.id } },
    { payload: { to_status: 'running' } },
    { type: 'agent.message' },
    { payload: { to_status: 'completed' } },
  ]);

  const other = await startCommand();
  await client.call('POST', `/api/jobs/${other.job.id}/cancel`);
  // The request id matters, since the first command ran on the same socket. Without a matching
  // frame the wait isn't fulfilled.
  await toolbox.until((frame) => frame.type === 'operation.cancel' && frame.request_id === other.request_id);
});

test.each(['device', 'gateway'])(
  'a job that is lost with its %s has failed, and its output may lack something',
  async (lost) => {
    const folder = mkdtempSync(join(tmpdir(), 'vorn-gateway-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    // The state has to lie on disk, because the second gateway reads what the first one left.
    const data = join(folder, 'state');
    const { clock, gateway, client, toolbox, begin } = await openStage({ data });
    await begin('command');
    await clock.advanceAsync(2000);

    let { url, connect } = gateway;
    if (lost === 'device') toolbox.close();
    else {
      await gateway.close();
      const next = await startGateway({ port: 0, data, clock });
      onTestFinished(next.close);
      // From here on, the address and the connection are those of the gateway that is alive, so
      // the checks below serve both cases.
      ({ url, connect } = next);
      await client.at(url, connectInProcess({ connect })).connectToolbox(operations);
    }
    await clock.advanceAsync(100);
    const [job] = (await client.at(url, connectInProcess({ connect })).call('GET', '/api/jobs')).body.jobs;
    const { stdout_retained_bytes } = job.output_record;
    // Without this, the comparison of total and retained bytes below would also hold for a job
    // that kept nothing, as 0 equals 0.
    expect(stdout_retained_bytes).toBeGreaterThan(0);
    expect(job).toMatchObject({
      status: 'failed',
      output_record: { completeness: 'best_effort', stdout_total_bytes: stdout_retained_bytes },
    });
  },
);

test('what fell due while the gateway was off, or the device, is made up for', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-gateway-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const data = join(folder, 'state');
  const { clock, gateway, client, begin } = await openStage({ data });
  const [timer, automation] = [await begin('timer'), await begin('automation')];
  await clock.advanceAsync(5000);
  await gateway.close();
  // A closed gateway may leave no timer on the shared clock. One left over would go off during the
  // three hours and act beside the new gateway.
  expect(clock.pending).toBe(0);
  clock.advance(3 * 3_600_000);

  const next = await startGateway({ port: 0, data, clock });
  onTestFinished(next.close);
  const back = client.at(next.url, connectInProcess(next));
  const wakeUps = async ({ id }: { id: string }) => {
    await clock.advanceAsync(1000);
    const { events } = (await back.call('GET', `/api/tasks/${id}/events`)).body;
    return events.filter(({ type }: { type: string }) => type === 'trigger.delivered');
  };
  expect(await wakeUps(timer)).toMatchObject([{ payload: { source: 'timer', text: 'Look after the tea' } }]);
  // The timer needed no device, but the automation does, so nothing is delivered for it until one
  // connects.
  expect(await wakeUps(automation)).toEqual([]);

  playDevice(await back.connectToolbox(operations), clock);
  expect(await wakeUps(automation)).toMatchObject([{ payload: { source: 'automation_outcome' } }]);
  const [{ runs_total, next_run_at }] = (await back.call('GET', '/api/automations')).body.automations;
  // The missed time is made up for by a single run, and the next one lies in the future.
  expect(runs_total).toBe(1);
  expect(Date.parse(next_run_at)).toBeGreaterThan(clock.now());
});

test('what the user steers into a turn is heard at its next step, and a repeated change is none', async () => {
  const { clock, client, begin, eventsOf } = await openStage();
  const { id, feed } = await begin('tools');
  const other = client.connect(`/ws/tasks/${id}`);
  const say = async (prompt: string, queued: boolean) => {
    const client_event_id = crypto.randomUUID();
    await client.call('POST', `/api/tasks/${id}/messages`, { prompt, queued, client_event_id });
    return client_event_id;
  };
  const [first, second] = [await say('model', true), await say('compact', true)];
  const told = () => feed.frames.filter(({ type }) => type === 'task.queued_message').length;
  // The changes build on one another: new text, a place before the first message, a lock, and the
  // wish to be heard in this turn.
  for (const change of [
    { prompt: 'error', files: [], lock: false },
    { before: first },
    { lock: true },
    { steer: true },
  ]) {
    const update = () => client.call('PATCH', `/api/tasks/${id}/messages/${second}`, change);
    const { body } = await update();
    const count = told();
    // The same change sent a second time must return the same body and send no further frame to
    // those who watch.
    expect((await update()).body).toEqual(body);
    expect(told()).toBe(count);
  }
  // The agent passes over locked messages when it listens between steps, so the lock has to go
  // before the clock moves on.
  await client.call('PATCH', `/api/tasks/${id}/messages/${second}`, { lock: false });
  // The first frame belongs to each connection and is left out. After it, both watchers must have
  // seen the same.
  expect(other.frames.slice(1)).toEqual(feed.frames.slice(1));

  await clock.advanceAsync(5000);
  const types = (await eventsOf(id)).map(({ type }: { type: string }) => type);
  // The search starts at 1 because the event at 0 is the prompt that began the thread.
  const heard = types.indexOf('user.message', 1);
  expect(types.slice(heard - 1, heard + 2)).toEqual(['tool.completed', 'user.message', 'agent.message']);
  expect(types.filter((type: string) => type === 'tool.completed')).toHaveLength(10);
});
