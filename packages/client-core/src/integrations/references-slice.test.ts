/*
 * Tests the batching, retrying and warming of the references slice against a fake gateway. The
 * gateway answers on the store's test clock, so a request stays in flight until a test advances
 * that clock. The recorded calls then show which tokens were sent together and which were left
 * out.
 */
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';

/** A gateway that knows the tokens given, and needs 100 ms. */
function createLibrary(known: string[]) {
  const library = createTestStore({
    async answer({ body }) {
      const { tokens } = body as { tokens: string[] };
      // Reads `library` inside its own initializer, which works because `answer` runs only once a
      // request is made.
      await new Promise<void>((resolve) => library.clock.after(100, resolve));
      const items = tokens.filter((token) => known.includes(token));
      return { items: items.map((token) => ({ token, kind: 'url', id: token, data: { snippet: 'Text' } })) };
    },
  });
  const asked = () => library.calls.map(({ body }) => (body as { tokens: string[] }).tokens.join(' '));
  // The spread state is a snapshot, so tests read `references` through `store.getState()`.
  return { ...library, ...library.store.getState(), asked };
}

test('what is asked for at about the same time is asked once and together', async () => {
  const { store, clock, asked, resolveReferences } = createLibrary(['a', 'b', 'c']);
  void resolveReferences(['a', 'a']);
  await clock.advanceAsync(10);
  void resolveReferences(['b']);
  await clock.advanceAsync(60);
  // At 70 ms the first batch, sent at 50, is still unanswered: `a` joins it, while `c` opens a
  // batch that goes out at 120.
  const isResolved = resolveReferences(['a', 'c']);
  await clock.advanceAsync(200);
  await isResolved;
  void resolveReferences(['a']);
  await clock.advanceAsync(200);
  expect(asked()).toEqual(['a b', 'c']);
  expect(store.getState().references.get('a')).toEqual({
    kind: 'web',
    id: 'a',
    data: { cite_id: '', title: '', url: 'a', highlights: ['Text'], image: null },
  });
});

test('a page about which little is known has a text for each of its parts', async () => {
  const data = { cite_id: null, title: null, url: null, highlights: null, snippet: null };
  const { store } = createTestStore({ answer: () => ({ items: [{ token: 'a', kind: 'url', id: 'http://a', data }] }) });
  expect((await store.getState().resolveReferenceDetail('a')).item).toEqual({
    kind: 'web',
    id: 'http://a',
    data: { cite_id: '', title: '', url: 'http://a', highlights: [], image: null },
  });
});

test('a token that nobody knows is asked for three times, and not after the session', async () => {
  const { store, clock, asked, resolveReferences, resetReferencesRuntime } = createLibrary([]);
  void resolveReferences(['new']);
  // Requests leave at 50, 4200 and 8350 ms: each miss takes 100 ms to answer, then 4000 to retry
  // and 50 to batch.
  await clock.advanceAsync(60_000);
  expect(asked()).toEqual(['new', 'new', 'new']);
  expect(store.getState().references.get('new')).toBeNull();
  void resolveReferences(['new'], { revalidate: true });
  // This first miss leaves a retry timer, which the reset has to cancel.
  void resolveReferences(['other']);
  await clock.advanceAsync(1000);
  void resolveReferences(['late']);
  await clock.advanceAsync(60);
  // `late` was sent 10 ms ago. Its miss arrives after the reset and must not start a timer.
  resetReferencesRuntime();
  await clock.advanceAsync(100);
  expect(clock.pending).toBe(0);
});

test('details are got ready two at a time, once for each token', async () => {
  const { clock, calls, warmReference } = createLibrary([]);
  for (const token of ['github_pr:1', 'linear:2', 'web:3', 'github_pr:1']) warmReference(token);
  // The third token waits until one of the two requests ends; the repeated one is never queued.
  expect(calls.length).toBe(2);
  await clock.advanceAsync(1000);
  expect(calls.map(({ body }) => body)).toEqual([
    { tokens: ['github_pr:1'], include: ['checks', 'reviews', 'comments', 'threads', 'commits'] },
    { tokens: ['linear:2'], include: ['comments'] },
    { tokens: ['web:3'], include: [] },
  ]);
});
