import { expect, test } from 'vitest';
import { normalize, prStateKind } from './pull-request';

const record = {
  number: 42,
  title: 'Trails &amp; huts',
  html_url: 'https://example.com/pull/42',
  state: 'open',
  created_at: '2026-03-01T00:00:00Z',
};
const closed = { ...record, state: 'closed', closed_at: '2026-03-02T00:00:00Z' };

test.each([
  ['open', 'opened 2026-03-01T00:00:00Z', record],
  ['draft', 'opened 2026-03-01T00:00:00Z', { ...record, draft: true }],
  ['closed', 'closed 2026-03-02T00:00:00Z', { ...closed, draft: true }],
  ['merged', 'merged 2026-03-03T00:00:00Z', { ...closed, draft: true, merged_at: '2026-03-03T00:00:00Z' }],
  ['merged', 'merged 2026-03-03T00:00:00Z', { ...closed, pull_request: { merged_at: '2026-03-03T00:00:00Z' } }],
  ['merged', 'merged 2026-03-02T00:00:00Z', { ...closed, merged: true }],
  ['closed', 'closed null', { state: 'closed', merged: false, merged_at: '2026-03-03T00:00:00Z' }],
])('a pull request is %s: %s', (kind, activity, raw) => {
  const pr = normalize(raw);
  expect(prStateKind(pr)).toBe(kind);
  expect(`${pr.activity.verb} ${pr.activity.at}`).toBe(activity);
});

test('a record of another shape tells what it can', () => {
  const odd = { ...record, title: null, user: 'robin', comments: '3', ci: { state: 'on fire' }, body: 7, draft: 'no' };
  expect(normalize(odd)).toMatchObject({ number: 42, title: '', author: null, comments: null, ci: null, body: null });
  for (const nothing of [null, 'pr', [], {}]) expect(normalize(nothing)).toMatchObject({ number: null, url: '' });
});
