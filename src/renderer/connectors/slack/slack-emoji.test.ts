/*
 * Checks the emoji lookup against the whole `emoji-datasource` list, then counts the results by
 * their form, so that a change in the data or in the lookup shows. The last table covers skin
 * tones and names that aren't known.
 */
import emojiData from 'emoji-datasource/emoji.json';
import { expect, test } from 'vitest';
import { emojiFor, emojiForCode } from './slack-emoji';

test('every name has its emoji', () => {
  const names = emojiData.flatMap(({ unified, short_names }) =>
    short_names.map((name) => [name, unified.toLowerCase()] as const),
  );
  // Writes an emoji the way the data does: code points in hex, at least four digits each, joined
  // by "-". A "#" is 23, so it becomes "0023".
  const codesOf = (emoji = '') =>
    Array.from(emoji, (character) => character.codePointAt(0)?.toString(16).padStart(4, '0')).join('-');
  expect(names.map(([name]) => [name, codesOf(emojiForCode(name))])).toEqual(names);

  const emoji = names.map(([name]) => emojiFor(name));
  const count = (pattern: RegExp) => emoji.filter((text) => pattern.test(text)).length;
  // There are 61 fewer emoji than names, because some emoji have several names.
  expect({
    names: new Set(names.map(([name]) => name)).size,
    emoji: new Set(emoji).size,
    single: count(/^.$/su),
    presented: count(/^.\ufe0f$/su),
    anywherePresented: count(/\ufe0f/),
    joined: count(/\u200d/),
    keycaps: count(/\u20e3/),
    flags: count(/^\p{Regional_Indicator}{2}$/u),
    tagged: count(/\u{e007f}$/u),
  }).toEqual({
    names: 1972,
    emoji: 1911,
    single: 1222,
    presented: 215,
    anywherePresented: 375,
    joined: 250,
    keycaps: 12,
    flags: 270,
    tagged: 3,
  });
});

// A tone needs its number, names must match in case, and "constructor" must not find an inherited
// member.
test.each([
  ['+1', '👍'],
  ['thumbsup::skin-tone-3', '👍'],
  ['thumbsup::skin-tone-9', '👍'],
  ['thumbsup::skin-tone-', ':thumbsup::skin-tone-:'],
  ['skin-tone-3', '\u{1f3fc}'],
  ['uk', '🇬🇧'],
  ['THUMBSUP', ':THUMBSUP:'],
  ['constructor', ':constructor:'],
])('%s is shown as %s', (name, shown) => expect(emojiFor(name)).toBe(shown));
