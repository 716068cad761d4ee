/*
 * Checks that the overlay gives stable objects for stable input, and that settling an entry undoes
 * just its own effect.
 */
import { expect, test } from 'vitest';
import { overlay, settle, settleWhere } from './overlay';

interface Row {
  title: string;
}

/**
 * Returns the row itself when the title already fits, as `overlay` expects of `apply`.
 */
const titleOverlay = overlay((row: Row, title: string) => (row.title === title ? row : { title }));

test('the same row under the same changes gives the same object', () => {
  const row = { title: 'Old' };
  const entries = [{ id: '1', key: 'a', patch: 'New' }];
  const view = titleOverlay(row, entries, 'a');
  expect(view).toEqual({ title: 'New' });
  // Results are cached by the identity of row and entry, not of the list, so a new array holding
  // the same entry still gives `view`.
  expect(titleOverlay(row, [...entries, { id: '2', key: 'b', patch: 'Other' }], 'a')).toBe(view);
  expect(titleOverlay({ title: 'Old' }, entries, 'a')).not.toBe(view);
  expect(titleOverlay(row, entries, 'b')).toBe(row);
  expect(titleOverlay({ title: 'New' }, entries, 'a')).toEqual(view);
});

test('later changes apply after earlier ones, and settling none keeps the list', () => {
  const row = { title: 'Old' };
  const both = [
    { id: '1', key: 'a', patch: 'First' },
    { id: '2', key: 'a', patch: 'Second' },
  ];
  expect(titleOverlay(row, both, 'a').title).toBe('Second');
  // The service's row was never changed, so without 'Second' the result is built from 'First'
  // alone.
  expect(titleOverlay(row, settle(both, '2'), 'a').title).toBe('First');
  expect(settle(both, '3')).toBe(both);
  expect(settleWhere(both, ({ patch }) => patch === 'Third')).toBe(both);
});
