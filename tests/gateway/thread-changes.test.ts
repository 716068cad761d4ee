/*
 * Checks what a screen would show while answers are slow and pushes are quick. The json requests
 * of the client under test are held back in both directions, whereas the plain test client changes
 * the same threads without delay. A store subscription notes how the look of each thread changes,
 * and the tests compare whole sequences, so even a brief return to an old value counts.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { openGateway } from '@vorn/gateway/test-client';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { expect, test } from 'vitest';
import { openLiveClient } from './live-client';
import { signIn } from './sign-in';

/** How long requests, and their answers, take on the way. Pushes arrive at once. */
const DELAY_MS = 150;

function slowDown(http: HttpPort): HttpPort {
  return {
    ...http,
    async json(...request) {
      await wait(DELAY_MS);
      const answer = http.json(...request);
      // A refusal has to take as long to come back as a success. Awaiting the answer directly
      // would throw before the second delay; this way the promise is settled first and its result
      // or error is handed on below.
      await Promise.allSettled([answer]);
      await wait(DELAY_MS);
      return answer;
    },
  };
}

/** Opens a client with a slow connection, and three threads whose agents have finished. */
async function openThreads() {
  const url = await openGateway();
  const person = await signIn(url);
  const { client } = person;
  const ids = [await client.startThread('One'), await client.startThread('Two'), await client.startThread('Three')];
  const { store, state, failures } = await openLiveClient(url, { person, wrap: slowDown });
  await expect.poll(() => state().threads).toHaveLength(3);

  /** What the screen has shown of each thread, in order. */
  const looks = ids.map((): string[] => []);
  // The listener is not called for the state it starts from. The first entries are therefore
  // written at the first change of the store, which in the tests is a rename, so the log of thread
  // one begins with "First completed" and not with its untitled look.
  store.subscribe(() => {
    for (const [index, id] of ids.entries()) {
      const thread = findThreadById(state(), id);
      const look = `${thread?.title} ${thread?.archived ? 'archived' : thread?.status}`;
      if (looks[index]?.at(-1) !== look) looks[index]?.push(look);
    }
  });
  return { client, state, ids: ids as [string, string, string], looks, failures };
}

test('what the user changes shows at once and never flickers back, however late the gateway answers', async () => {
  const { client, state, ids, looks, failures } = await openThreads();
  const [one, two, three] = ids;
  const changes = [
    state().renameThread(one, 'First'),
    state().renameThread(one, 'Second'),
    state().archiveThread(two),
    state().continueThread(three, { prompt: 'And then?', files: [], attachments: [], imageBlobs: [] }),
  ];
  // Meanwhile, changes by another client let the gateway push all three threads, without the changes above.
  for (const id of ids) await client.call('PATCH', `/api/tasks/${id}`, { project_id: null });
  await Promise.all(changes);
  await expect.poll(() => looks[2]).toHaveLength(3);
  // The last answers may still be on their way when the looks are complete, and one that undid
  // something would only show after this pause.
  await wait(DELAY_MS);
  expect(looks).toEqual([
    ['First completed', 'Second completed'],
    ['null completed', 'null archived'],
    ['null completed', 'null running', 'null completed'],
  ]);
  expect(failures).toEqual([]);
});

test("a name that the gateway refuses gives way to the thread's own, with one word to the user", async () => {
  const { client, state, ids, looks, failures } = await openThreads();
  const first = state().renameThread(ids[0], 'First');
  const storedTitle = async () => (await client.call('GET', `/api/tasks/${ids[0]}`)).body.task.title;
  // This asks the gateway without the slow port, so the first name is known to be stored while its
  // answer is still held back. Set up any earlier, the refusal below could hit the first rename
  // instead of the second.
  await expect.poll(storedTitle).toBe('First');
  await client.call('POST', '/_faults', { match: '^PATCH /api/tasks/', status: 409, code: 'REFUSED' });
  await Promise.all([first, state().renameThread(ids[0], 'Second')]);
  // The fallback is "First", the name the gateway has stored, and not the missing title that the
  // thread had at the beginning.
  expect(looks[0]).toEqual(['First completed', 'Second completed', 'First completed']);
  expect(failures).toEqual(['Failed to rename thread']);
});
