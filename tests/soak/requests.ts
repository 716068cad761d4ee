import type { RelayListener } from '../app/relay';
import { type Words, wordsIn } from './words';

/**
 * Notes for each word which requests of a device carried it to the gateway, what came back, and which request then
 * saved the same text without it. `texts` are the words of each text as it was saved last, for all devices.
 */
export function watchRequests(device: string, words: Words, texts: Map<string, string[]>): RelayListener {
  const open = new Map<object, { request: string; words: Set<string> }>();
  return (connection, from, text) => {
    if (from === 'application' && text !== null) {
      const [, request] = /^([A-Z]+ \S+) HTTP/.exec(text) ?? [];
      if (request) open.set(connection, { request, words: new Set() });
      const present = open.get(connection);
      const carried = wordsIn(text.replaceAll('\\n', '\n'));
      if (!present || present.request.startsWith('GET') || carried.length === 0) return;
      const place = `${present.request} ${/\{"(\w+)"/.exec(text)?.[1]}`;
      for (const word of texts.get(place) ?? []) {
        if (!carried.includes(word)) words.note(word, `${device}: ${place} without it: ${carried.join(' ')}`);
      }
      if (/^P(ATCH|UT)/.test(place)) texts.set(place, carried);
      for (const word of carried) {
        if (!present.words.has(word)) words.note(word, `${device}: ${present.request}`);
        present.words.add(word);
      }
      return;
    }
    const answered = open.get(connection);
    open.delete(connection);
    const answer = text === null ? `${from} ended the connection, no answer` : text.slice(9, 12);
    for (const word of answered?.words ?? []) words.note(word, `${device}: ${answered?.request} → ${answer}`);
  };
}
