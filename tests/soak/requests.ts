import type { RelayListener } from '../app/relay';
import { type Words, wordsIn } from './words';

/** Notes for each word which requests carried it to the gateway, and what came back. */
export function watchRequests(device: string, words: Words): RelayListener {
  const open = new Map<object, { request: string; words: Set<string> }>();
  return (connection, from, text) => {
    if (from === 'application' && text !== null) {
      const [, request] = /^([A-Z]+ \S+) HTTP/.exec(text) ?? [];
      if (request) open.set(connection, { request, words: new Set() });
      const present = open.get(connection);
      if (!present || present.request.startsWith('GET')) return;
      for (const word of wordsIn(text)) {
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
