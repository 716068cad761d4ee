import { detectLineEnding, lineEndingObstacle } from '@vorn/client-core/text/line-endings';
import { displayStatus } from '@vorn/toolbox-protocol/git';
import type { ReactNode } from 'react';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';
import type { Change } from './changes/shown-files';

/** Stands in place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** What stands in place of a file's diff, whether its changes are committed or not. */
export const NO_DIFF = {
  binary: 'Binary file — no diff.',
  unreadable: "Couldn't load this diff.",
  noContent: 'No content changes.',
  unchanged: 'No changes in this file anymore.',
  gone: 'File no longer on disk.',
  unreadableFile: "Couldn't read this file.",
};

/** Says why a changed file has come without its patch. */
export const missingPatchNote = (entry: { patchOmitted: boolean } | undefined) =>
  entry?.patchOmitted ? 'Diff too large to display.' : 'No diff available.';

/** Returns the note for a file whose diff has no lines. */
export function noContentNote({ staged, unstaged }: Change): string {
  switch (displayStatus(staged, unstaged)) {
    case 'added':
    case 'untracked':
      return 'New file is empty.';
    case 'deleted':
      return 'Deleted file was empty.';
    default:
      return NO_DIFF.noContent;
  }
}

const ENDING_NAMES = { lf: 'LF', crlf: 'CRLF' };

/** Says how the line endings differ between two versions of a file. Null if they don't. */
export function changeOfLineEndings(before: string, after: string): string | null {
  const [from, to] = [endingsOf(before), endingsOf(after)];
  return from && to && from !== to ? `Line endings changed from ${from} to ${to}.` : null;
}

/** Null for a text of one line. */
function endingsOf(text: string): string | null {
  if (!/[\r\n]/.test(text)) return null;
  return lineEndingObstacle(text) ? 'mixed' : ENDING_NAMES[detectLineEnding(text)];
}

/** Shows that a file's diff is loading. A quick one shows nothing, so that the rows below move only once. */
export const LoadingBody = () =>
  useDeferredLoading(true) && (
    <div role="status" aria-label="Loading" className="flex justify-center py-2">
      <Spinner />
    </div>
  );
