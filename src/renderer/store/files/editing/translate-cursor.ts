import { type Changes, movedOffset } from './changes';
import { diffTexts } from './diff-texts';

let latest: { before: string; after: string; changes: Changes } | null = null;

/** Two texts don't tell which of several equal letters are new. Who has changed one knows it. */
export function noteChanges(before: string, after: string, changes: Changes) {
  latest = { before, after, changes };
}

/** Returns where a cursor belongs when others have changed the text around it. */
export function translateCursor(before: string, after: string, offset: number): number {
  if (latest?.before !== before || latest.after !== after) noteChanges(before, after, diffTexts(before, after));
  return movedOffset(latest?.changes ?? [], offset);
}
