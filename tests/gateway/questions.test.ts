/*
 * Follows prompts from the moment a sample thread waits on one until they are answered, refused,
 * delegated or withdrawn. Approvals concern the thread's own user, while questions go to another
 * person, so those tests sign in two people and check what each may do. Effects are read from the
 * thread's events, from the list of open asks and from pushed frames. As the agent goes on by
 * itself after an answer, its later events are polled for.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { asks } from '@vorn/gateway-api/asks';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { prompts } from '@vorn/gateway-api/prompts';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { findSample, openPrompt, signIn } from './sign-in';

const RIDGE_PATH = 'Is the ridge path open on Saturday?';

/**
 * Lists only events after the given number, at most 200. An event that can't be parsed shows up as
 * undefined, so a strict comparison would notice it.
 */
async function typesIn(http: HttpPort, threadId: string, after: number) {
  const { events } = await threads.listEvents(http, threadId, { limit: 200, afterSeq: after });
  return events.map((event) => parseThreadEvent(event)?.type);
}

/**
 * The newest event comes first in descending order, so one is enough. A thread without events
 * makes this throw.
 */
async function headOf(http: HttpPort, threadId: string) {
  const { events } = await threads.listEvents(http, threadId, { limit: 1, order: 'desc' });
  return (events[0] as { seq: number }).seq;
}

test('a tool that was allowed runs on the device', async () => {
  const { http, client } = await signIn(await openGateway({ samples: true }));
  // The toolbox is connected before the tool is allowed, so that the device is there when the
  // operation is sent.
  const toolbox = await client.connectToolbox();
  const { id } = await findSample(http, 'Clean up old order files');
  const { prompt_id: promptId } = await openPrompt(http, id);
  // Taken before the answer, so that the list below holds only what the answer set off.
  const head = await headOf(http, id);
  const answer = { promptId, response: { action: 'allow' } };
  await prompts.respond(http, id, answer);
  await expect(prompts.respond(http, id, answer)).rejects.toMatchObject({ code: 'PROMPT_ALREADY_ANSWERED' });

  const { request_id } = await toolbox.until(({ type }) => type === 'operation.run');
  // The same `request_id` goes back, which ties the result to the operation that was asked for.
  toolbox.send({ type: 'operation.done', request_id, result: { variant: 'entries', entries: [] } });
  await expect
    .poll(() => typesIn(http, id, head))
    .toEqual([
      'tool.approval_resolved',
      'task.transitioned',
      'tool.dispatched',
      'tool.completed',
      'agent.message',
      'task.transitioned',
    ]);
});

test('a tool that was refused does not run, and a thread that is cancelled asks no more', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  const refused = await findSample(http, 'Clean up old order files');
  const head = await headOf(http, refused.id);
  const { prompt_id: promptId } = await openPrompt(http, refused.id);
  await prompts.respond(http, refused.id, { promptId, response: { action: 'deny' }, cancel: true });
  // The agent's message has to be there first. Before that, the check for a missing dispatch would
  // pass simply because nothing had happened yet.
  await expect.poll(() => typesIn(http, refused.id, head)).toContain('agent.message');
  expect(await typesIn(http, refused.id, head)).not.toContain('tool.dispatched');

  const cancelled = await findSample(http, 'Which trails may close in autumn?');
  await threads.cancel(http, cancelled.id);
  expect(await threads.get(http, cancelled.id)).toMatchObject({ task: { status: 'cancelled' }, pendingPrompts: [] });
});

test('a question to another person is answered there, and reaches the thread that asked', async () => {
  const url = await openGateway({ samples: true });
  const [{ http }, other] = await Promise.all([signIn(url, 0), signIn(url, 1)]);
  const { id } = await findSample(http, RIDGE_PATH);
  const { items } = await asks.list(other.http, { limit: 100 });
  expect(items).toMatchObject([{ threadId: id, askerLabel: 'Robin Maas', questions: [{ freetext: true }] }]);
  const { promptId = '' } = items[0] ?? {};
  const answer = { promptId, response: { answers: ['Only the lower half'] } };
  // The one who asked can't answer for the other. The same answer is accepted below, so the
  // refused attempt doesn't use up the prompt.
  await expect(prompts.respond(http, id, answer)).rejects.toMatchObject({ status: 403 });

  await prompts.respond(other.http, id, answer);
  expect((await asks.list(other.http)).items).toEqual([]);
  const { events } = await threads.listEvents(http, id, { limit: 200 });
  expect(events.map(parseThreadEvent)).toContainEqual(
    expect.objectContaining({ type: 'ask_user.answered', payload: { prompt_id: promptId, response: answer.response } }),
  );
  // Being asked gives no access to the thread, which is reported as missing and not as forbidden.
  await expect(threads.get(other.http, id)).rejects.toMatchObject({ code: 'THREAD_NOT_FOUND' });
});

test('a question can be left to the own agent, or taken back by the one who asked', async () => {
  const url = await openGateway({ samples: true });
  const [{ http }, other] = await Promise.all([signIn(url, 0), signIn(url, 1)]);
  const inbox = other.client.connect('/ws/notifications');
  await inbox.until(({ type }) => type === 'connected');
  const [fromOther] = (await asks.list(http)).items;
  // Delegating returns the id of the thread that works on the question. Deleting that thread hands
  // the question back, so it can be delegated afresh.
  const deleted = (await asks.delegate(http, fromOther?.promptId ?? '')) ?? '';
  await workspaces.batchDelete(http, [deleted]);
  expect((await asks.list(http)).items).toMatchObject([{ delegateThreadId: null }]);
  const threadId = (await asks.delegate(http, fromOther?.promptId ?? '')) ?? '';
  expect((await threads.listEvents(http, threadId, { limit: 1 })).events).toMatchObject([
    { type: 'user.message', payload: { text: expect.stringContaining('Noor Haddad asks') } },
  ]);
  // Delegating twice starts no second thread while the first one stands.
  expect(await asks.delegate(http, fromOther?.promptId ?? '')).toBe(threadId);
  expect((await asks.list(http)).items).toMatchObject([{ delegateThreadId: threadId }]);
  // The ask leaves the list without anyone answering by hand, and from then on its prompt can't be
  // delegated.
  await expect.poll(async () => (await asks.list(http)).items).toEqual([]);
  await expect(asks.delegate(http, fromOther?.promptId ?? '')).rejects.toMatchObject({ code: 'PROMPT_NOT_FOUND' });

  const { id } = await findSample(http, RIDGE_PATH);
  const { prompt_id } = await openPrompt(http, id);
  // Only the side that asked may withdraw: the person asked gets 403, and then learns of the
  // withdrawal by a push.
  await expect(prompts.withdraw(other.http, id, prompt_id)).rejects.toMatchObject({ status: 403 });
  await prompts.withdraw(http, id, prompt_id);
  await inbox.until((frame) => frame.type === 'ask.resolved' && frame.prompt_id === prompt_id);
  expect((await asks.list(other.http)).items).toEqual([]);
});
