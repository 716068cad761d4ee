/*
 * Searches the collected text as one string, then maps each hit's offsets back to nodes through
 * `segments`, so a match may span several nodes. Matches keep the text's order. Once its signal is
 * aborted, a search that rests never resumes.
 */
import { firstIndex } from '@vorn/client-core/text/first-index';
import { escapePattern } from '../escape-pattern';
import { createCutOffTest } from './cut-off';
import type { Match } from './match-place';
import type { Pace } from './pace';
import type { CollectedText } from './page-text';

/** Returns an expression that finds the words in upper or lower case, with any white space between them. */
function queryPattern(query: string): RegExp | null {
  const words = query.trim();
  if (!words) return null;
  // Escaping comes first, or the inserted `\s+` would be escaped too.
  return new RegExp(escapePattern(words).replace(/\s+/g, '\\s+'), 'gi');
}

/** Finds what people can see, or scroll to. */
export async function findMatches({ text, segments }: CollectedText, query: string, pace: Pace): Promise<Match[]> {
  const pattern = queryPattern(query);
  const matches: Match[] = [];
  if (!pattern) return matches;
  // With starts 0 and 5, place 4 gives index 1 - 1, the first segment.
  const segmentAt = (place: number) => segments[firstIndex(segments, ({ start }) => start > place) - 1];
  let isCutOff = createCutOffTest();
  for (const { index, 0: found } of text.matchAll(pattern)) {
    if (pace.isDue()) {
      await pace.rest();
      // The page may have changed during the rest.
      isCutOff = createCutOffTest();
    }
    const end = index + found.length;
    const first = segmentAt(index);
    // `end` is exclusive and may already belong to the next segment.
    const last = segmentAt(end - 1);
    if (!first || !last) break;
    const match = {
      startContainer: first.node,
      startOffset: index - first.start,
      endContainer: last.node,
      endOffset: end - last.start,
    };
    // Unseen rows skip the test here; `isStanding` applies it when the user gets there.
    if (first.isUnseen || !isCutOff(match)) matches.push(match);
  }
  return matches;
}
