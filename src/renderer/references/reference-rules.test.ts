import { afterEach, expect, test, vi } from 'vitest';
import { piePath, statusIconFor } from './linear-icons';
import { nameInitials } from './people';
import { referenceLabel, referenceTabTitle } from './reference-icon-and-title';
import { formatShortDate, relativeAgo, relativeAgoShort, shortDate } from './reference-times';
import { referenceUrl } from './reference-url';

afterEach(() => vi.useRealTimers());

test.each([
  ['github_pr', 'acme/api#12', { url: 'mailto:a@b.c', html_url: 'https://x.example/12' }, 'https://x.example/12'],
  ['github_pr', 'acme/api#12', { url: 'file:///etc/passwd' }, 'https://github.com/acme/api/pull/12'],
  ['github_pr', 'acme/api#12b', null, null],
  ['github_pr', 'acme/a pi#12', null, null],
  ['linear', 'MAP-1', { url: 7 }, null],
  ['web', 'http://x.example', null, 'http://x.example'],
  ['url', 'javascript:alert(1)', null, null],
])('the page of %s %s with %j is %s', (kind, key, data, url) => expect(referenceUrl(kind, key, data)).toBe(url));

test('a reference is called by its title, and its tab by its number', () => {
  expect(referenceLabel('MAP-1', { title: '  ' })).toBe('MAP-1');
  expect(referenceLabel('MAP-1', { title: ' Map ' })).toBe('Map');
  expect(referenceTabTitle('linear', 'MAP-1', 'Map')).toBe('MAP-1');
  expect(referenceTabTitle('github_pr', 'acme/api#12', 'Map')).toBe('PR #12');
  expect(referenceTabTitle('github_pr', 'acme/api', 'Map')).toBe('Map');
});

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

test.each([
  [-DAY, 'just now', 'just now'],
  [90_000, '1 minute ago', '1m ago'],
  [23 * 60 * MINUTE, '23 hours ago', '23h ago'],
  [DAY, 'yesterday', '1d ago'],
  [6 * DAY, '6 days ago', '6d ago'],
  [7 * DAY, '1 week ago', '1w ago'],
  [34 * DAY, '4 weeks ago', '4w ago'],
  [40 * DAY, '1 month ago', '1mo ago'],
  [359 * DAY, '11 months ago', '11mo ago'],
  [361 * DAY, '1 year ago', '1y ago'],
  [800 * DAY, '2 years ago', '2y ago'],
])('%i ms ago is "%s"', (age, long, short) => {
  vi.useFakeTimers({ now: Date.parse('2026-05-04T12:00:00Z') });
  const time = new Date(Date.now() - age).toISOString();
  expect([relativeAgo(time), relativeAgoShort(time)]).toEqual([long, short]);
});

test('what is no time has no words', () => {
  for (const time of [null, undefined, '', 'soon']) {
    expect([relativeAgo(time), relativeAgoShort(time), formatShortDate(time)]).toEqual(['', '', '']);
  }
  expect(formatShortDate('2026-03-05T12:00:00')).toBe('Mar 5');
  expect(shortDate(new Date(2026, 2, 5), true)).toBe('Mar 5, 2026');
});

test.each([
  ['started', 'IN REVIEW', '#3FB94A'],
  ['started', 'Reviewing', '#F0B916'],
  ['started', null, '#F0B916'],
  ['completed', 'Review', '#5E6AD2'],
  ['constructor', null, '#94928E'],
  [undefined, undefined, '#94928E'],
])('an issue that is %s (%s) is %s', (type, name, color) => expect(statusIconFor(type, name).color).toBe(color));

test('the pie of started work turns clockwise from the top, and closes', () => {
  expect(piePath(25)).toMatch(/^M8 8 V4 A4 4 0 0 1 12 (8|7\.9+\d*) Z$/);
  expect(piePath(75)).toContain('A4 4 0 1 1 4 ');
  expect(piePath(140)).toBe(piePath(100));
});

test.each([
  ['  noor  haddad maas', 'NH'],
  ['𝒜da', '𝒜'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => expect(nameInitials(name)).toBe(initials));
