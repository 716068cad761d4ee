/*
 * Plays one conversation through the plain test client, so that the gateway sends many kinds of
 * frames, and then gives what came to the parsers of the API package. The test takes the part of
 * the toolbox itself. An event that no parser knows, or a thread that is dropped from the list,
 * makes it fail.
 */
import { openGateway, TestClient } from '@vorn/gateway/test-client';
import { parseList } from '@vorn/gateway-api/read-lists';
import { SessionSchema } from '@vorn/gateway-api/session';
import { VThreadSchema } from '@vorn/gateway-api/thread';
import { parseThreadEvent, parseThreadFeedConnected } from '@vorn/gateway-api/thread-events';
import { expect, test } from 'vitest';

test('the client understands all that the gateway says', async () => {
  const client = await TestClient.signIn(await openGateway());
  const id = await client.startThread('Hello');
  const toolbox = await client.connectToolbox();
  const say = (prompt: string, body: object = {}) =>
    client.call('POST', `/api/tasks/${id}/messages`, { prompt, ...body });

  await say('Look again', {
    model_selection: { id: 'tamsel-deep', thinking: { enabled: true, effort: 'high' } },
    files: [{ kind: 'ref', name: 'notes.txt', path: '/notes.txt', size: 3 }],
  });
  // This message must still be waiting when the feed opens, because the feed's first frame is
  // expected to list it.
  await say('And then?', { queued: true });
  const feed = client.connect(`/ws/tasks/${id}`);
  expect(parseThreadFeedConnected(await feed.until(({ type }) => type === 'connected'))).toMatchObject({
    queued_messages: [{ text: 'And then?' }],
  });
  const { request_id } = await toolbox.until(({ type }) => type === 'operation.run');
  toolbox.send({ type: 'operation.output', request_id, channel: 'stdout', output: 'looking' });
  // The operation fails after some output, so a failed tool call is among the events. The feed
  // still reports it as `tool.completed`.
  toolbox.send({ type: 'operation.done', request_id, error: { code: 'internal_error', message: 'No such disk' } });
  await feed.until(({ type }) => type === 'tool.completed');
  await client.call('POST', `/api/tasks/${id}/cancel`);
  await feed.until(({ payload }) => payload?.to_status === 'cancelled');

  const history = (await client.call('GET', `/api/tasks/${id}/events`)).body.events;
  // An event counts as unread if the parser returns nothing or calls it `__unknown__`. The feed's
  // first frame is left out because it has a parser of its own, used above.
  const unread = [...history, ...feed.frames.slice(1)].filter(
    (frame) => (parseThreadEvent(frame)?.type ?? '__unknown__') === '__unknown__',
  );
  expect(unread).toEqual([]);
  const { tasks } = (await client.call('GET', '/api/tasks')).body;
  expect(parseList(tasks, VThreadSchema, 'threads')).toMatchObject({ items: [{ modelId: 'tamsel-deep' }], dropped: 0 });
  expect(SessionSchema.safeParse((await client.call('GET', '/api/session')).body).success).toBe(true);
});
