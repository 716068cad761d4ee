/*
 * Tests how Slack's markup is drawn, how search words are marked and how long messages are cut.
 * The drawing tests render to static HTML and turn its tags into plain signs, so each expectation
 * is one readable line. The last test bounds the time for hostile repetition.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { cutIntoSections } from '../../components/ui/long-text';
import { LINE_CUTS, SlackText, termsFromQuery } from './slack-text';

/** Returns the drawn text, with chips in square brackets, links in parentheses and marked words between asterisks. */
const shown = (text: string, query?: string) =>
  renderToStaticMarkup(createElement(SlackText, { text, query }))
    .replace(/<span role="link".*?>(.*?)<\/span>/gs, '($1)')
    .replace(/<span.*?>(.*?)<\/span>/gs, '[$1]')
    .replace(/<mark.*?>(.*?)<\/mark>/gs, '*$1*')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&amp;', '&');

// Entities are decoded once only, so an escaped ampersand before "lt;" does not end as a bracket.
// Unknown schemes and tags fall through to plain text with their brackets put back.
test.each([
  ['a &amp;lt; b &quot;', 'a &lt; b &quot;'],
  ['<@U1|Tora> and <@U2>', '[@Tora] and [@U2]'],
  ['<#C1|harbour> <#C1|> <#C1> <#pier>', '[#harbour] [#channel] [#channel] [#pier]'],
  ['<!here> <!subteam^S1|@crew> <!subteam^S1>', '[@here] [@crew] [@subteam]'],
  ['<https://x.example/?a=1&amp;b=2|the pier> <HTTP://x.example>', '(the pier) (HTTP://x.example)'],
  ['<javascript:alert(1)|here> <b>bold</b>', '<javascript:alert(1)|here> <b>bold</b>'],
  ['1 < 2 <', '1 < 2 <'],
  [':tada: :thumbsup::skin-tone-3: :TADA: :our-own:', '🎉 👍 :TADA: :our-own:'],
])('%s is shown as %s', (text, expected) => expect(shown(text)).toBe(expected));

// Filters and single letters are not marked, and signs like "+" are matched literally. In "deploy"
// the term "dep" wins because it comes first in the query. A mention is never marked.
test.each([
  ['in:#general “launch plan”', 'Launch the planes', '*Launch* the *plan*es'],
  ['dep deploy', 'deploy', '*dep*loy'],
  ['c++ (x) a', 'c++ and (X) and a', '*c++* and *(X)* and a'],
  ['from:@tora is:saved', 'tora saved', 'tora saved'],
  ['tora', '<@U1|tora> tora', '[@tora] *tora*'],
])('a search for %s marks %s', (query, text, expected) => expect(shown(text, query)).toBe(expected));

test('a long message is cut between its lines, mentions and words, and stays whole', () => {
  const texts = ['a line\n', '<@U1|Tora Lind>', 'gulls ', '🎉', 'x'].map((piece) => piece.repeat(20_000));
  for (const text of texts) expect(cutIntoSections(text, LINE_CUTS).join('')).toBe(text);
  // The run of "x" is left out here: it has no place to cut after, so only its wholeness is
  // tested.
  const [lines, mentions, words, emoji] = texts.map((text) => cutIntoSections(text, LINE_CUTS)[0]);
  expect(lines).toMatch(/line\n$/);
  expect(mentions).toMatch(/Lind>$/);
  expect(words).toMatch(/gulls $/);
  // The `u` flag makes half an emoji fail, since each one takes two UTF-16 units.
  expect(emoji).toMatch(/🎉$/u);
});

test('a megabyte of anything is read quickly', () => {
  const read = (piece: string) => {
    // `repeat` drops the fraction: 15 characters go 66,666 times into a megabyte.
    const text = piece.repeat(1_000_000 / piece.length);
    cutIntoSections(text, LINE_CUTS);
    termsFromQuery(text);
    // Drawing gets only a slice, while cutting and splitting into terms get the whole text.
    shown(text.slice(0, 8000), text.slice(0, 500));
  };
  const pieces = ['<', ':a', '<@', 'in:', '"', '&amp;', ':x::skin-tone-1', ' '];
  // The limit holds for all pieces together.
  expect(cpuTime(() => pieces.forEach(read))).toBeLessThan(5000); // with a slow pattern, minutes
});
