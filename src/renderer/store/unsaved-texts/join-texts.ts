import { applyChanges, mergeChanges } from '../files/editing/changes';
import { diffTexts, wordsApart } from '../files/editing/diff-texts';
import type { UnsavedText } from './unsaved-texts-slice';

/**
 * Another window or device may have written in a place since the text was begun. Returns what both have made of it: each
 * on lines of their own, and the text's words where both have changed the same ones.
 */
export function joinTexts(text: string, stored: string, unsaved: Pick<UnsavedText, 'stored' | 'sent'>): string {
  const { stored: begun, sent } = unsaved;
  const isSentCloser = sent !== null && wordsApart(sent, stored) < wordsApart(begun, stored);
  const base = inWholeLines(isSentCloser ? sent : begun);
  const theirs = inWholeLines(stored);
  const { winner } = mergeChanges(diffTexts(base, inWholeLines(text)), diffTexts(base, theirs), () => base);
  const joined = applyChanges(theirs, winner);
  return text.endsWith('\n') ? joined : joined.replace(/\n$/, '');
}

const inWholeLines = (text: string) => (text === '' || text.endsWith('\n') ? text : `${text}\n`);
