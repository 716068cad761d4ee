import type { TestClient } from '@vorn/gateway/test-client';
import { readLog } from './gateway-log';
import { numberOf, type Words, wordsIn, writerOf } from './words';

/** Texts of people that the gateway has. */
interface Place {
  name: string;
  texts: readonly (string | null)[];
  /** The title of the thread whose messages these are. Their order counts. */
  thread?: string;
}

/** What people hand over. All else saves itself, or is saved in place of what was there. */
const SENT = ['message', 'answer', 'task', 'project'];

/** What has no id of the client. If its answer gets lost, the browser may repeat the request by itself. */
const MAYBE_REPEATED = ['task', 'project'];

interface Project {
  name: string | null;
  description: string | null;
  instructions: string | null;
}

interface Todo {
  text: string;
  detail: string | null;
  source: string;
}

/** Returns all texts of people that the gateway has. */
async function readRecord(person: TestClient): Promise<Place[]> {
  const read = async (path: string) => (await person.call('GET', path)).body;
  const [log, { projects }, { global_instructions }, { briefing }] = await Promise.all([
    readLog(person),
    read('/api/projects'),
    read('/api/settings'),
    read('/api/dashboard/latest'),
  ]);
  const comments = await Promise.all(log.map(({ id }) => read(`/api/tasks/${id}/feedback`)));
  return [
    ...log.flatMap(({ title, said, waiting, answers, conditions }, index) => [
      { name: `the messages of "${title}"`, texts: [...said, ...waiting], thread: title },
      { name: `the answers in "${title}"`, texts: answers },
      { name: `the goal of "${title}"`, texts: conditions },
      {
        name: `the comments in "${title}"`,
        texts: comments[index].feedback.map(({ comment }: { comment: string }) => comment),
      },
    ]),
    ...projects.map(({ name, description, instructions }: Project) => ({
      name: `the project "${name}"`,
      texts: [name, description, instructions],
    })),
    { name: 'the instructions', texts: [global_instructions] },
    {
      name: 'the tasks',
      texts: briefing.todos.flatMap(({ text, detail, source }: Todo) => (source === 'user' ? [text, detail] : [])),
    },
  ];
}

/**
 * Returns what is wrong with the words, each with its story. `unsent` are the texts of which each window says that they
 * are not sent or saved.
 */
export async function findWrongWords(person: TestClient, words: Words, unsent: ReadonlyMap<string, string[]>) {
  const places = (await readRecord(person)).map((place) => ({ ...place, words: wordsIn(place.texts.join('\n')) }));
  const stored = new Set(places.flatMap(({ words }) => words));
  const unsaved = [...unsent].flatMap(([window, texts]) =>
    texts.map((text) => ({ name: `${window}'s unsent "${text.slice(0, 40)}"`, words: wordsIn(text) })),
  );
  const problems = words.all.flatMap((word) => {
    const owners = [...places, ...unsaved].flatMap(({ name, words: present }) => {
      // Who writes on in a text that others have written, too, holds a copy of it.
      const isCopy = !SENT.includes(words.kindOf(word)) && stored.has(word) && present.some((one) => !stored.has(one));
      return isCopy ? [] : present.flatMap((one) => (one === word ? name : []));
    });
    const fault = owners.length === 0 ? 'LOST' : `TWICE: in ${owners.join(' and in ')}`;
    const mayBeTwice = owners.length > 1 && MAYBE_REPEATED.includes(words.kindOf(word));
    return owners.length === 1 || mayBeTwice ? [] : `${fault}\n${words.storyOf(word)}`;
  });
  const disorder = places.flatMap(({ name, thread, words: present }) => {
    if (thread === undefined) return [];
    // What came back to its writer must not have been overtaken by later messages.
    const returned = unsaved.flatMap(({ words: held }) => held.filter((word) => words.isMessageIn(thread, word)));
    const sent = [...present.filter((word) => words.kindOf(word) === 'message'), ...returned];
    return sent.flatMap((word, index) => {
      const before = sent.slice(0, index).findLast((other) => writerOf(other) === writerOf(word));
      return before && numberOf(before) > numberOf(word)
        ? `OUT OF ORDER: ${word} after ${before} in ${name}\n${words.storyOf(word)}\n${words.storyOf(before)}`
        : [];
    });
  });
  return [...problems, ...disorder];
}
