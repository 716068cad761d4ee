/*
 * Covers what users send back: ratings of the agent's answers, and bug reports with files. A
 * rating is tied to an event of a thread, so the first test starts a thread and looks up the
 * agent's message. The second uploads a form, then follows the returned address to the page and
 * its files.
 */
import { openGateway, send } from '@vorn/gateway/test-client';
import { threads } from '@vorn/gateway-api/threads';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test('an answer keeps what the user thinks of it until they take it back', async () => {
  const { http, client } = await signIn(await openGateway());
  const id = await client.startThread('Hello');
  const { events } = (await client.call('GET', `/api/tasks/${id}/events`)).body;
  const { event_id: eventId } = events.find(({ type }: { type: string }) => type === 'agent.message');

  await threads.setFeedback(http, id, eventId, { rating: -1, comment: '' });
  // A second rating replaces the first, so one entry is left below.
  await threads.setFeedback(http, id, eventId, { rating: 1, comment: 'Friendly' });
  expect(await threads.fetchThreadFeedback(http, id)).toEqual([{ eventId, rating: 1, comment: 'Friendly' }]);
  // A rating of 0 takes the feedback back, and doing so twice is no error.
  for (const _ of [1, 2]) await threads.setFeedback(http, id, eventId, { rating: 0, comment: '' });
  expect(await threads.fetchThreadFeedback(http, id)).toEqual([]);
  // The id of the thread is not the id of an event in it, so there is nothing to rate.
  await expect(threads.setFeedback(http, id, id, { rating: 1, comment: '' })).rejects.toMatchObject({ status: 404 });
});

test('a bug report gets a number, and a page with all that came with it', async () => {
  const url = await openGateway();
  const { client } = await signIn(url);
  const report = new FormData();
  report.set('note', 'The map is <blank>');
  report.set('errors', '[{"status":502}]');
  report.set('bundle', new Blob(['zipped'], { type: 'application/zip' }), 'vorn-bugreport.zip');
  report.set('screenshot', new Blob(['picture'], { type: 'image/png' }), 'vorn-screenshot.png');
  const upload = (authorization: string) =>
    fetch(`${url}/api/bugreport`, { method: 'POST', headers: { authorization }, body: report });

  // Without a token the upload is refused, and it uses up no number: the next report is still
  // BUG-1.
  expect((await upload('')).status).toBe(401);
  const answer = await (await upload(`Bearer ${client.token}`)).json();
  expect(answer).toEqual({ identifier: 'BUG-1', url: expect.stringContaining(`${url}/`) });
  const page = (await send(answer.url, 'GET')).body;
  // The angle brackets of the note come back as character references, so the browser shows them
  // and doesn't read them as a tag.
  expect(page).toContain('The map is &#60;blank&#62;');
  // Collects the addresses of links and pictures in page order, which is why the zip file is
  // expected before the screenshot.
  const files = [...page.matchAll(/(?:href|src)="([^"]+)"/g)].map(([, path]) => send(url + path, 'GET'));
  expect((await Promise.all(files)).map(({ body }) => body)).toEqual(['zipped', 'picture']);
  // Knowing the number of a report is not enough to open its page at this address.
  expect(await send(`${url}/bug-reports/1`, 'GET')).toMatchObject({ status: 404 });
});
