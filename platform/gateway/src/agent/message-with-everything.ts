/*
 * Fills a sample Markdown message with references to things that this scenario creates or knows.
 * The picture is stored first, because its blob id goes into the text, and a web search with fixed
 * results comes before the answer.
 */
import sampleMessage from '../../../../resources/sample-message.md?raw';
import type { Place, Scenario } from './conversation';

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="400" viewBox="0 0 1200 400">
  <rect width="1200" height="400" fill="#d9d4c7"/><circle cx="850" cy="130" r="60" fill="#df6604"/>
  <path d="M0 330 320 170 570 310 760 220 1200 370V400H0Z" fill="#484847"/></svg>`;

const query = 'tide tables';
/**
 * The second result has no highlights, so the list also covers that case.
 */
const results = [
  {
    cite_id: 'web:1',
    title: 'Tide tables of the hydrographic office',
    url: 'https://example.com/tides/tables',
    highlights: ['Heights are given in metres above the lowest tide of the year, times in UTC.'],
  },
  { cite_id: 'web:2', title: 'Feet and metres', url: 'https://example.org/units', highlights: [] },
  {
    cite_id: 'web:3',
    title: 'Stations',
    url: 'https://example.net/stations',
    highlights: ['Thirty along this coast.'],
  },
];

export function addPicture({ blobs, userId }: Pick<Place, 'blobs' | 'userId'>) {
  // The blob store is given the bytes as an async stream, here with a single chunk.
  const bytes = (async function* () {
    yield new TextEncoder().encode(PICTURE);
  })();
  return blobs.add(userId, 'coast.svg', 'image/svg+xml', bytes);
}

/** Writes a long answer with everything that a message can contain. The things that it shows and cites exist. */
export const messageWithEverything: Scenario = async (conversation) => {
  const { blob_id } = await addPicture(conversation.place);
  await conversation.callOwnTool('web_search', { query }, 'I look for the tables first.', () => ({
    outcome: 'success',
    text: results.map(({ title, url }) => `${title}: ${url}`).join('\n'),
    metadata: { type: 'web_search', query, results },
  }));
  // The lookbehind keeps `⟦blob:` and the match stops before `⟧`, so only the id between them
  // changes. Each replace affects the first occurrence alone and leaves the text as it is when
  // nothing matches.
  await conversation.say(
    sampleMessage
      .replace(/(?<=⟦blob:)[^⟧]+/, blob_id)
      .replace('harbour/map#128', 'example/trail-map#42')
      .replace('HAR-42', 'MAP-17'),
  );
};
