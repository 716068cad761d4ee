/*
 * Breaks each field of each sample answer in several ways, draws the card or page again, and
 * collects the words from other records that have disappeared. The list of lost words must stay
 * empty.
 */
import { breakField, fieldsOf, oddities, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { GROUP_CARDS } from '../../src/renderer/connectors/group-cards';
import { cards, pages } from '../shown-answers';

// Services answer in any shape. Whatever a single field holds, people must see the rest of the answer.

test('there is an answer for each card', () => {
  expect([...cards.keys()].toSorted()).toEqual([...GROUP_CARDS.keys()].toSorted());
});

test.each([...cards, ...pages])('%s', (_, { answer, draw }) => {
  // Reduces the markup to its set of words, or null if nothing is drawn.
  const read = (answer: JsonObject) => {
    const drawn = draw(answer);
    return drawn ? new Set(renderToStaticMarkup(drawn).split(/<[^>]*>|\s+/)) : null;
  };
  const whole = read(answer);
  const written = fieldsOf(answer).flatMap((path) => {
    const value = valueAt(answer, path);
    // Services include records beside their answer, which show only where the answer refers to them.
    if (path[0] === 'includes' || typeof value !== 'string') return [];
    return value.split(/\s+/).map((word) => ({ path, word }));
  });
  const isOnce = ({ word }: { word: string }) => written.filter((other) => other.word === word).length === 1;
  // Only words of five or more letters that occur once in the answer are followed, so that a word
  // still shown can't come from another field.
  const words = written.filter((one) => /^\p{L}{5,}$/u.test(one.word) && isOnce(one) && whole?.has(one.word));
  expect(words).not.toEqual([]);

  const lost: string[] = [];
  for (const path of fieldsOf(answer)) {
    const record = path.slice(0, -1);
    // The record around the broken field may suffer with it. If `items.0.title` is broken, words
    // under `items.0` are let go, but those under `items.1` must stay. For a field at the top, the
    // record is the whole answer, so no word is checked.
    const elsewhere = words.filter((one) => record.some((step, depth) => one.path[depth] !== step));
    for (const [oddity, value] of oddities) {
      const rest = read(breakField(answer, path, value));
      for (const { word } of elsewhere) {
        // A card that draws nothing at all gives null here and isn't counted as a loss.
        if (rest?.has(word) === false) lost.push(`“${word}” when ${path.join('.')} is ${oddity}`);
      }
    }
  }
  expect(lost).toEqual([]);
});
