import { applyChanges, mergeChanges } from '../files/editing/changes';
import { diffTexts, wordsApart } from '../files/editing/diff-texts';
import type { UnsavedText } from './unsaved-texts-slice';

/**
 * Merges the user's text with the stored one, which another window or device may have changed since the text was begun.
 * Each keeps its own lines. Where both have changed the same words, those of `text` win.
 */
export function joinTexts(text: string, stored: string, unsaved: Pick<UnsavedText, 'stored' | 'sent'>): string {
  const known = [unsaved.stored, ...unsaved.sent];
  if (known.includes(stored)) return text; // nobody else has changed it
  const distances = known.map((one) => wordsApart(one, stored));
  const base = inWholeLines(known[distances.indexOf(Math.min(...distances))] ?? '');
  const theirs = inWholeLines(stored);
  const { winner } = mergeChanges(diffTexts(base, inWholeLines(text)), diffTexts(base, theirs), () => base);
  const joined = applyChanges(theirs, winner);
  return text.endsWith('\n') ? joined : joined.replace(/\n$/, '');
}

const inWholeLines = (text: string) => (text === '' || text.endsWith('\n') ? text : `${text}\n`);
