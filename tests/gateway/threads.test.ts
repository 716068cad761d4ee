/*
 * Drives the client's thread functions against a gateway: beginning a thread and paging through
 * its events, changing its title and project, and handling messages that queue behind a waiting
 * agent. Each test opens a gateway of its own, so lists and sequence numbers start afresh. Where
 * the agent has to act first, the tests poll until its work shows.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { projects } from '@vorn/gateway-api/projects';
import { prompts } from '@vorn/gateway-api/prompts';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { expect, test } from 'vitest';
import { findSample, openPrompt, signIn } from './sign-in';

test('a thread is begun under an id of the client, and read back', async () => {
  const { http, client } = await signIn(await openGateway());
  const id = crypto.randomUUID();
  const clientEventId = crypto.randomUUID();
  const thread = { id, projectId: null, prompt: 'Hello', title: 'First', clientEventId };
  await threads.create(http, thread);
  // Sending the same ids again must not make a second thread or message. The poll below expects a
  // single status, and later the thread has a message count of 2.
  await threads.create(http, thread);
  const readStatus = async () => (await threads.list(http)).items.map(({ status }) => status);
  await expect.poll(readStatus).toEqual(['completed']);

  const other = await client.startThread('Another one');
  // The newer thread comes first. Neither was given a workspace, so each has one under its own id.
  expect(await threads.listAll(http)).toMatchObject({
    items: [
      { id: other, title: null, workspaceId: other },
      { id, title: 'First', prompt: 'Hello', workspaceId: id, messageCount: 2, archived: false },
    ],
    dropped: 0,
  });
  const read = async (query: Parameters<typeof threads.listEvents>[2]) => {
    const { events, hasMore } = await threads.listEvents(http, id, query);
    return { seqs: events.map((event) => (parseThreadEvent(event) as { seq: number }).seq), hasMore };
  };
  expect(await read({ limit: 200 })).toEqual({ seqs: [0, 1, 2, 3], hasMore: false });
  // The thread has the events 0 to 3. From the end, a page of two holds 3 and 2 and leaves two
  // more; before 2, which is itself left out, come 1 and 0, and nothing remains.
  expect(await read({ limit: 2, order: 'desc' })).toEqual({ seqs: [3, 2], hasMore: true });
  expect(await read({ limit: 2, order: 'desc', beforeSeq: 2 })).toEqual({ seqs: [1, 0], hasMore: false });
  // The bound is exclusive here too: 0 is skipped, 1 and 2 fill the page, and 3 is still to come.
  expect(await read({ limit: 2, afterSeq: 0 })).toEqual({ seqs: [1, 2], hasMore: true });
  expect((await threads.listEvents(http, id, { limit: 1 })).events).toMatchObject([{ event_id: clientEventId }]);
});

test('a thread is renamed and moves between projects', async () => {
  const { http, client } = await signIn(await openGateway());
  const id = await client.startThread('Hello');
  const project = await projects.create(http, { name: 'Garden', devices: [] });

  expect(await threads.patch(http, id, { title: 'Seeds', projectId: project.id })).toMatchObject({
    title: 'Seeds',
    projectId: project.id,
  });
  // Null takes the thread out of its project, while the title, which this patch does not mention,
  // stays.
  expect(await threads.patch(http, id, { projectId: null })).toMatchObject({ title: 'Seeds', projectId: null });
  await expect(threads.patch(http, id, { projectId: crypto.randomUUID() })).rejects.toMatchObject({
    code: 'PROJECT_NOT_FOUND',
  });
  await expect(threads.get(http, crypto.randomUUID())).rejects.toMatchObject({ status: 404, code: 'THREAD_NOT_FOUND' });
});

test('messages that wait are edited, moved, steered and held back until the agent takes them', async () => {
  const { http } = await signIn(await openGateway({ samples: true }));
  // This sample waits for an answer from the user, which keeps the messages below in the queue
  // until the prompt is answered.
  const { id } = await findSample(http, 'Which trails may close in autumn?');
  const [one, two, three, four] = Array.from({ length: 4 }, () => crypto.randomUUID()) as [
    string,
    string,
    string,
    string,
  ];
  // The shorthand object makes each variable's name the text of its message, so "one" is sent
  // under the id in one. They are sent in turn, as the moves below depend on their order.
  for (const [prompt, clientEventId] of Object.entries({ one, two, three, four })) {
    await threads.sendMessage(http, id, { prompt, clientEventId, queued: true });
  }
  const update = (messageId: string, changes: Parameters<typeof threads.patchQueuedMessage>[3]) =>
    threads.patchQueuedMessage(http, id, messageId, changes);

  expect(await update(four, { before: one })).toMatchObject({ id: four, sort_key: 1 });
  expect(await update(two, { steer: true })).toMatchObject({ state: 'steered' });
  expect(await update(one, { lock: true })).toMatchObject({ locked: true });
  expect(
    await update(four, { prompt: 'four, better', files: [{ kind: 'paste', name: 'a', text: 'b' }] }),
  ).toMatchObject({
    text: 'four, better',
    attachments: [{ name: 'a', text: 'b' }],
  });
  // Message two was steered above, and a steered message can no longer be moved.
  await expect(update(two, { after: one })).rejects.toMatchObject({ code: 'MESSAGE_NOT_MOVABLE' });
  await threads.deleteQueuedMessage(http, id, three);
  await expect(update(three, { steer: true })).rejects.toMatchObject({ code: 'MESSAGE_NOT_FOUND' });

  const said = async () => {
    const { events } = await threads.listEvents(http, id, { limit: 200 });
    return events.map(parseThreadEvent).flatMap((event) => (event?.type === 'user.message' ? event.payload.text : []));
  };
  const first = await said();
  const { prompt_id: promptId } = await openPrompt(http, id);
  await prompts.respond(http, id, { promptId, response: { answers: ['First snow'] } });
  // Two goes first because it was steered, then four, which was moved ahead of one. One is locked
  // and three is deleted, so neither is said.
  await expect.poll(said).toEqual([...first, 'two', 'four, better']);
  // Lifting the lock is enough for the message to go out; nothing else is sent to wake the agent.
  await update(one, { lock: false });
  await expect.poll(said).toEqual([...first, 'two', 'four, better', 'one']);
});
