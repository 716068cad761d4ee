import { expect, test } from 'vitest';
import { hydrateReferenceData } from './reference-details';

const facet = (data: unknown) => ({ data, fetchedAt: '2026-05-20T09:00:00Z' });
const hydrate = (kind: string, facets: Record<string, unknown>, data = {}) =>
  hydrateReferenceData(
    kind,
    data,
    Object.fromEntries(Object.entries(facets).map(([name, value]) => [name, facet(value)])),
  );
const many = <Entry>(count: number, entry: (index: number) => Entry) =>
  Array.from({ length: count }, (_, i) => entry(i));

test('what people wrote: the last of it, without what has no text', () => {
  const comments = many(20, (index) => ({ body: `${index}`, author: { name: 'Ada' }, createdAt: index }));
  const { recentComments } = hydrate('linear', { comments: { comments: [...comments, { author: null }, 'text'] } });
  expect(recentComments).toHaveLength(15);
  expect(recentComments).toMatchObject({
    0: { body: '5', author: 'Ada', createdAt: null, url: null },
    14: { body: '19' },
  });

  const items = [{ body: 'Good', user: { login: 'ada', avatar_url: 3 }, html_url: 'https://a.example' }];
  expect(hydrate('github_pr', { comments: { items } }).recentComments).toEqual([
    { author: 'ada', avatarUrl: null, body: 'Good', createdAt: null, url: 'https://a.example' },
  ]);
});

test('reviews and commits, in short forms', () => {
  const { reviews, recentCommits } = hydrate('github_pr', {
    reviews: { items: [{ state: 'APPROVED' }, { state: '' }] },
    commits: {
      items: [{ sha: '7c1f0a9be3d2', message: 'Skip trails\n\nThey are out of view', author: { name: 'Ada' } }],
    },
  });
  expect(reviews).toMatchObject([{ state: 'approved', author: null }]);
  expect(recentCommits).toEqual([{ sha: '7c1f0a9', message: 'Skip trails', author: 'Ada', date: null, url: null }]);
});

test('review threads stand where their first comment does, and keep the last ones', () => {
  const comments = many(8, (index) => ({ body: `${index}`, path: `src/${index}.ts`, line: index }));
  const threads = [{ comments }, { comments: [{ path: 'a.ts' }] }, { is_resolved: true }];
  const { reviewThreads } = hydrate('github_pr', { threads: { review_threads: threads } });
  expect(reviewThreads).toMatchObject([{ path: 'src/0.ts', line: 0, isResolved: false, isOutdated: false }]);
  expect(reviewThreads).toMatchObject([{ comments: many(5, (index) => ({ body: `${index + 3}` })) }]);
});

test('checks are counted, and some failures are named', () => {
  const run = (status: string | null, conclusion?: string) => ({ name: 'test', status, conclusion });
  const runs = [
    ...many(11, () => run('completed', 'timed_out')),
    run('completed'),
    run('completed', 'success'),
    run('completed', 'neutral'),
    run('in_progress', 'success'),
    run(null),
  ];
  const { checkRuns } = hydrate('github_pr', { checks: { check_runs: runs } });
  expect(checkRuns).toMatchObject({ total: 16, success: 1, skipped: 1, pending: 2 });
  expect(checkRuns).toMatchObject({ failures: many(10, () => ({ name: 'test', url: null })) });
});

test('a facet that can not be read leaves what was known', () => {
  const known = { title: 'Trails', checkRuns: { total: 3 } };
  expect(hydrate('github_pr', { checks: { runs: [] }, comments: null, threads: 'none' }, known)).toBe(known);
  expect(hydrate('url', { comments: { items: [] } }, known)).toBe(known);
});
