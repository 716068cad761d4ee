/*
 * Follows timers, automations and goals from the client's side. The tests take a sample thread or
 * begin one, act on it through the client's functions, and read the outcome back from lists, from
 * the thread's events or from a notification socket. For goals the events matter most, since they
 * keep the earlier states that a goal has left behind.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { automations } from '@vorn/gateway-api/automations';
import { goals } from '@vorn/gateway-api/goals';
import { jobs } from '@vorn/gateway-api/jobs';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { triggers } from '@vorn/gateway-api/triggers';
import { expect, test } from 'vitest';
import { findSample, signIn } from './sign-in';

test('a timer is armed until someone cancels it', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  const { id: threadId } = await findSample(http, 'What needs to be cancelled, and when?');
  const [timer] = await triggers.list(http, { threadId });
  expect(timer).toMatchObject({ kind: 'timer', status: 'armed', title: 'Cancel the electricity', threadId });
  expect((await triggers.list(http)).map(({ deviceWake }) => deviceWake?.deviceSlug)).toContain('kitchen-laptop');

  expect(await triggers.cancel(http, timer?.id ?? '')).toMatchObject({ id: timer?.id, status: 'cancelled' });
  // A cancelled timer stays in the list with its new status, unlike a cancelled automation, which
  // disappears from its list.
  expect(await triggers.list(http, { threadId })).toMatchObject([{ status: 'cancelled' }]);
  // The id of a thread is well formed but belongs to no trigger.
  await expect(triggers.cancel(http, threadId)).rejects.toMatchObject({ code: 'TRIGGER_NOT_FOUND' });
});

test('an automation has its runs, and is gone once it is stopped', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  const { id: threadId } = await findSample(http, 'Weekly figures');
  const [automation] = await automations.list(http, { threadId });
  expect(automation).toMatchObject({ runsTotal: 2, consecutiveFailures: 1, runningJobHandle: null });
  const runs = await jobs.list(http, { automationId: automation?.id });
  // The failed run is the later one and comes first, which agrees with two runs in total and one
  // failure in a row.
  expect(runs.map(({ status }) => status)).toEqual(['failed', 'completed']);
  const { events } = await threads.listEvents(http, threadId, { limit: 4, order: 'desc' });
  // The events come newest first, so the last of these four is the fourth from the end of the
  // thread.
  expect(events.map(parseThreadEvent).at(-1)).toMatchObject({ payload: { source: 'automation_outcome' } });

  const socket = client.connect('/ws/notifications');
  // The automation must not be cancelled before the socket is connected, or the frame about its
  // removal could be missed.
  await socket.until(({ type }) => type === 'connected');
  // The answer is the automation as it was before, not one with a changed status.
  expect(await automations.cancel(http, automation?.id ?? '')).toEqual(automation);
  expect(await automations.list(http)).toEqual([]);
  await socket.until((frame) => frame.type === 'automation.removed' && frame.automation_id === automation?.id);
});

test('a thread works towards one goal at a time', async () => {
  const { http, client } = await signIn(await openGateway());
  const threadId = await client.startThread('Hello');
  const states = async () => {
    const { events } = await threads.listEvents(http, threadId, { limit: 200 });
    return events
      .map(parseThreadEvent)
      .flatMap((event) => (event?.type === 'goal.changed' ? `${event.payload.objective}: ${event.payload.state}` : []));
  };
  const tidy = await goals.create(http, threadId, 'Tidy up');
  // The first goal is still being worked on, and it has to end before the thread accepts another.
  // Once it is cancelled below, the same request succeeds.
  await expect(goals.create(http, threadId, 'Rest')).rejects.toMatchObject({ code: 'GOAL_EXISTS' });
  expect(await goals.patch(http, tidy.id, { successConditions: ['No dust'] })).toEqual({
    ...tidy,
    successConditions: ['No dust'],
  });
  expect(await goals.cancel(http, tidy.id)).toMatchObject({ state: 'cancelled' });

  await goals.create(http, threadId, 'Rest');
  // The new goal needs a turn of the agent to be completed, and this message gives it one.
  await threads.sendMessage(http, threadId, { prompt: 'Rest' });
  await expect.poll(async () => (await states()).at(-1)).toBe('Rest: completed');
  // "Tidy up: executing" is there twice because changing the conditions of a goal also leaves an
  // event, although its state stays the same. The refused goal has left none.
  expect(await states()).toEqual([
    'Tidy up: executing',
    'Tidy up: executing',
    'Tidy up: cancelled',
    'Rest: executing',
    'Rest: completed',
  ]);
  // This id belongs to a goal, so no thread is found under it.
  await expect(goals.create(http, tidy.id, 'Nowhere')).rejects.toMatchObject({ code: 'THREAD_NOT_FOUND' });
});

test('a goal that waits for the user goes on once they have said something', async () => {
  const { http, client } = await signIn(await openGateway());
  // No goal is created by a call here. The text of this first message is what leads the agent to a
  // goal that waits for the user.
  const threadId = await client.startThread('goal escalated');
  const latest = async () => {
    const { events } = await threads.listEvents(http, threadId, { limit: 200 });
    return events.map(parseThreadEvent).findLast((event) => event?.type === 'goal.changed')?.payload;
  };
  await expect.poll(latest).toMatchObject({ state: 'escalated', success_conditions: ['No file lies about'] });
  await threads.sendMessage(http, threadId, { prompt: 'It may go' });
  await expect.poll(latest).toMatchObject({ state: 'completed' });
});
