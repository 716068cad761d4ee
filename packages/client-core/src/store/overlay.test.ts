import { expect, test } from 'vitest';
import { overlay } from './overlay';

interface Row {
  title: string;
}

const titles = overlay((row: Row, title: string) => (row.title === title ? row : { title }));

test('the same row under the same changes gives the same object', () => {
  const row = { title: 'Old' };
  const entries = titles.issue([], { id: '1', key: 'a', patch: 'New' });
  const view = titles.view(row, entries, 'a');
  expect(view).toEqual({ title: 'New' });
  expect(titles.view(row, [...entries, { id: '2', key: 'b', patch: 'Other' }], 'a')).toBe(view);
  expect(titles.view({ title: 'Old' }, entries, 'a')).not.toBe(view);
  expect(titles.view(row, entries, 'b')).toBe(row);
  expect(titles.view({ title: 'New' }, entries, 'a')).toEqual(view);
});

test('later changes apply after earlier ones, and settling none keeps the list', () => {
  const row = { title: 'Old' };
  const first = titles.issue([], { id: '1', key: 'a', patch: 'First' });
  const both = titles.issue(first, { id: '2', key: 'a', patch: 'Second' });
  expect(titles.view(row, both, 'a').title).toBe('Second');
  expect(titles.view(row, titles.settle(both, '2'), 'a').title).toBe('First');
  expect(titles.settle(both, '3')).toBe(both);
  expect(titles.settleWhere(both, ({ patch }) => patch === 'Third')).toBe(both);
});
