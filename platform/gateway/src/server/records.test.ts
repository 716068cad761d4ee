/*
 * Runs a gateway and checks over notification sockets what clients hear when records change. One
 * test sends many concurrent edits of a single task from two clients of one user; the other makes
 * one change to each listed kind of record. Both rest on `updated_at` rising strictly with each
 * change.
 */
import { expect, test } from 'vitest';
import { openGateway, TestClient } from '../test-client';

async function listen(client: TestClient) {
  const socket = client.connect('/ws/notifications');
  // Changes made before this frame could be missed. It is also the first in `frames`, hence
  // `slice(1)` below.
  await socket.until(({ type }) => type === 'connected');
  return socket;
}

test('every client of a user hears of each change once, and in each the record is later than before', async () => {
  const url = await openGateway();
  const [one, other] = [await TestClient.signIn(url), await TestClient.signIn(url)];
  const [news, otherNews] = [await listen(one), await listen(other)];
  const strangeNews = await listen(await TestClient.signIn(url, 1));
  const id = await one.startThread('Hello');
  const titles = Array.from({ length: 40 }, (_, count) => `Title ${count}`);
  // The edits overlap, so several can fall within the same clock tick and still need different
  // times.
  await Promise.all(
    titles.map((title, index) => (index % 2 ? one : other).call('PATCH', `/api/tasks/${id}`, { title })),
  );
  await one.call('POST', '/api/workspaces/batch-delete', { workspace_ids: [id] });
  // The deletion is requested after all edits were answered, so its frame marks the end of what is
  // compared.
  await Promise.all([news, otherNews].map((socket) => socket.until(({ task }) => task?.delete_after)));

  expect(news.frames.slice(1)).toEqual(otherNews.frames.slice(1));
  expect(strangeNews.frames).toHaveLength(1);
  const told = news.frames.flatMap(({ task }) => task ?? []);
  expect(told.filter(({ title }) => title)).toHaveLength(titles.length + 1);
  const times = told.map(({ updated_at }) => updated_at);
  // The set drops duplicates, so two equal times fail here just as a wrong order does.
  expect(times).toEqual([...new Set(times)].sort());
});

/** A request for each kind of record that changes the first one in its list. */
const changes: [member: string, list: string, method: string, action: string, body?: object][] = [
  ['device', '/api/devices', 'PATCH', '', { friendly_name: 'Old one' }],
  ['project', '/api/projects', 'PATCH', '', { icon: 'leaf' }],
  ['workspace', '/api/workspaces', 'POST', '/archive'],
  ['task', '/api/tasks', 'PATCH', '', { title: 'Better' }],
  ['job', '/api/jobs?status=running', 'POST', '/cancel'],
  ['trigger', '/api/triggers', 'POST', '/cancel'],
];

// The query is cut off before the id is added: `/api/jobs?status=running` becomes
// `/api/jobs/{id}/cancel`.
test.each(changes)('a %s that changes is later than what clients have', async (member, list, method, action, body) => {
  const url = await openGateway({ samples: true });
  const client = await TestClient.signIn(url);
  const news = await listen(await TestClient.signIn(url));
  const { body: rows } = await client.call('GET', list);
  const [row] = rows[`${member}s`] ?? rows;
  const id = row.id ?? row.device_id;
  await client.call(method, `${list.split('?')[0]}/${id}${action}`, body);
  const frame = await news.until((frame) => frame.type === `${member}.updated`);
  expect(frame[member].id ?? frame[member].device_id).toBe(id);
  expect(Date.parse(frame[member].updated_at)).toBeGreaterThan(Date.parse(row.updated_at));
});
