import { expect, test } from 'vitest';
import { citablesFromResultMetadata, extractCitables } from './citation-registry';

const hint = { kind: 'linear', item_path: ['data', 'issues'], id_field: 'id' };

test.each([
  ['a list, without what has no id', { data: { issues: [{ id: 'A' }, { id: '' }, { id: 7 }, 'B', null] } }, ['A']],
  ['a single item', { data: { issues: { id: 'A' } } }, ['A']],
  ['a text', { data: { issues: 'A' } }, []],
  ['nothing', { data: null }, []],
])('finds what can be cited in %s', (_, structured, ids) =>
  expect(extractCitables(structured, hint).map(({ id }) => id)).toEqual(ids),
);

test('a page that was read is cited by its snippet', () => {
  const page = { title: 'T', url: 'https://a.example', image: null, error: null };
  const pages = [
    { ...page, cite_id: 'web:1', snippet: 'S' },
    { ...page, cite_id: 'web:2', snippet: '' },
    { ...page, cite_id: undefined, snippet: 'S' },
  ];
  const found = citablesFromResultMetadata({ type: 'web_fetch', pages });
  expect(found).toMatchObject([
    { id: 'web:1', data: { highlights: ['S'] } },
    { id: 'web:2', data: { highlights: [] } },
  ]);
});
