import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import type { ToolResultMetadata } from '@vorn/gateway-api/tool-result-metadata';
import { expect, test } from 'vitest';
import { citablesFromResultMetadata, createCitationSelector, extractCitables } from './citation-registry';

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

const search = (...titles: string[]): ToolResultMetadata => ({
  type: 'web_search',
  query: '',
  results: titles.map((title, index) => ({ cite_id: `web:${index}`, title, url: '', highlights: [] })),
});

const transcript = (...results: (ToolResultMetadata | null)[]): MessageMap =>
  new Map(
    results.map((resultMetadata, index) => [
      String(index),
      { kind: resultMetadata ? { type: 'tool', toolCalls: [{ resultMetadata }] } : { type: 'agent' } } as ChatMessage,
    ]),
  );

test("a transcript's registry stays the same until a result brings something new", () => {
  const first = search('a', 'b');
  const select = createCitationSelector();
  const registry = select(transcript(first, null));
  expect([...registry.keys()]).toEqual(['web:0', 'web:1']);
  expect(select(transcript(first, null))).toBe(registry);
  expect(select(transcript(first, search()))).toBe(registry);
  const renewed = select(transcript(first, search('c')));
  expect(renewed.get('web:0')).toMatchObject({ data: { title: 'c' } });
  expect(renewed.get('web:1')).toBe(registry.get('web:1'));
});
