/*
 * Checks how tweets are put into words: counts, ages, dates, engagement labels, and the cutting
 * and linking of texts. Most cases lie on both sides of a boundary, such as the last millisecond
 * before a new unit. The final tests run long, repetitive texts through the patterns, since a
 * small change to one of them can make its running time grow with the square of the length.
 */
import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { absoluteTweetTime, formatCount, relativeTweetTime } from './tweet-counts-and-times';
import { hrefFor, tweetTextParts } from './tweet-text';
import { engagementLabel } from './x-list-cards';
import { joinedDate } from './x-profile-card';

// The unit is chosen before rounding: 999,999 is below a million, so it is divided by 1000 and
// rounds to "1000K". 99,999 gives 99.999, which toFixed turns into "100.0" and then "100". There
// is no unit above M.
test.each([
  [undefined, ''],
  [-1, ''],
  [0, '0'],
  [999, '999'],
  [1000, '1K'],
  [1500, '1.5K'],
  [12_345, '12.3K'],
  [99_999, '100K'],
  [123_456, '123K'],
  [999_999, '1000K'],
  [1_000_000, '1M'],
  [2_345_678, '2.3M'],
  [2_000_000_000, '2000M'],
])('the count %s reads "%s"', (count, text) => expect(formatCount(count)).toBe(text));

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;

// Ages are rounded down, so 59.9 seconds are "59s". A time in the future counts as 0 seconds. From
// seven days on, the date is shown, with the year only if it isn't the present one.
test.each([
  [-5000, '0s'],
  [59_900, '59s'],
  [MINUTE, '1m'],
  [DAY - 1, '23h'],
  [7 * DAY - 1, '6d'],
  [7 * DAY, 'May 14'],
  [365 * DAY, 'May 21, 2025'],
])('a tweet that is %s ms old reads "%s"', (age, text) => {
  const now = new Date('2026-05-21T15:04');
  expect(relativeTweetTime(new Date(now.getTime() - age).toISOString(), now)).toBe(text);
});

test('times are those of this place', () => {
  expect(absoluteTweetTime('2024-01-05T15:04')).toBe('3:04 PM · Jan 5, 2024');
  expect(joinedDate('2024-01-05T15:04')).toBe('January 2024');
  for (const time of [undefined, 'soon']) {
    expect([absoluteTweetTime(time), relativeTweetTime(time), joinedDate(time)]).toEqual(['', '', '']);
  }
});

test('what people did with a tweet is told in one order', () => {
  expect(engagementLabel(['liked', 'retweeted', 'read'])).toBe('read · retweeted · liked');
  expect(engagementLabel(undefined)).toBeNull();
});

// Only the last word is cut, and only if whitespace comes before it, so a text that is nothing but
// a link stays. Where nothing is cut, the space at the end stays as well.
test.each([
  ['Look https://t.co/a https://t.co/b \n', 'Look https://t.co/a'],
  ['Look\n\nhttps://x.com/ada/status/12?s=20', 'Look'],
  ['Look HTTP://mobile.twitter.com/i/web/status/12/photo/1', 'Look'],
  ['Look https://pic.x.com/abc', 'Look'],
  ['https://t.co/a', 'https://t.co/a'],
  ['Look https://t.co/a/b ', 'Look https://t.co/a/b '],
  ['Look https://x.com/ada', 'Look https://x.com/ada'],
  ['Look https://notx.com/ada/status/12', 'Look https://notx.com/ada/status/12'],
])('"%s" is shown above its pictures as "%s"', (text, shown) =>
  expect(tweetTextParts(text, { stripTrailingLink: true }).join('')).toBe(shown),
);

test.each([
  ['@ada @ben_2\nHello @ada', 'Hello @ada'],
  ['@ada', '@ada'],
  ['Hi @ada ', 'Hi @ada '],
])('the answer "%s" is shown below what it answers as "%s"', (text, shown) =>
  expect(tweetTextParts(text, { stripLeadingMentions: true }).join('')).toBe(shown),
);

test('names, tags and addresses in a text are links, and every letter stays', () => {
  const text = 'To @ada_b, ada@pier.example #fähre $5 (https://pier.example/a?b=#c). # @ http://';
  const parts = tweetTextParts(text, {});
  expect(parts.join('')).toBe(text);
  // Splitting by a pattern with one group puts the matches at the odd places. `\w` knows only
  // ASCII letters, so the tag ends before "ä"; an address runs on to the next whitespace, with its
  // punctuation.
  expect(parts.flatMap((part, index) => (index % 2 ? [[part, hrefFor(part)]] : []))).toEqual([
    ['@ada_b', 'https://x.com/ada_b'],
    ['@pier', 'https://x.com/pier'],
    ['#f', 'https://x.com/hashtag/f'],
    ['$5', 'https://x.com/search?q=%245'],
    ['https://pier.example/a?b=#c).', 'https://pier.example/a?b=#c).'],
  ]);
});

const PIECES = ['a', ' ', '\n', '@a ', '@', 'https://', ' https://t.co/', '/status/', '/status/1', 'x.com', 'x.com/ '];

test.each(PIECES)('64 KB of "%s" hold nothing up', (piece) => {
  const filler = piece.repeat(65_536 / piece.length);
  // The endings and beginnings around the filler make the patterns nearly match and then fail,
  // which is when a regular expression tries the most.
  for (const text of [filler, `${filler}!`, ` https://${filler}`, `@${filler} `, ` https://x.com/${filler}\n-`]) {
    const time = cpuTime(() => tweetTextParts(text, { stripTrailingLink: true, stripLeadingMentions: true }));
    expect(time).toBeLessThan(500); // some ms; in quadratic time, many seconds
  }
});
