import { detectLineEnding, lineEndingObstacle } from '@vorn/client-core/text/line-endings';
import { displayStatus } from '@vorn/toolbox-protocol/git';
import type { ReactNode } from 'react';
import { Blank } from '../components/ui/blank';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';
import type { Change } from './changes/shown-files';

/** What views of a repository say in place of their content. */
export const NOTES = {
  noRepository: 'No git repository in this working directory.',
  noGit: 'Git is not available on this device.',
  noBrowsing: "This device's Vorn version doesn't support browsing git yet.",
  noHistory: "This device's Vorn version doesn't support commit history yet.",
  offline: 'Device is offline — refresh to try again.',
  clean: 'Working tree clean.',
  unreadableChanges: "Couldn't load changes — refresh to try again.",
  noCommits: 'No commits yet.',
  unreadableHistory: "Couldn't load history — refresh to try again.",
  missingCommit: 'This commit no longer exists in the repository.',
  unreadableCommit: "Couldn't load this commit.",
  binary: 'Binary file — no diff.',
  unreadableDiff: "Couldn't load this diff.",
  unreadableFile: "Couldn't read this file.",
  missingFile: 'File no longer on disk.',
  unchangedFile: 'No changes in this file anymore.',
  noContent: 'No content changes.',
};

/** Says that a list of changed files has no more entries than these. */
export const truncatedNote = (entries: number) => `Listing truncated at ${entries} entries.`;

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
      return NOTES.noContent;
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

/** Stands in place of a file's diff, or below the last file. */
export const BodyNote = ({ children }: { children: ReactNode }) => (
  <p className="text-small text-dim px-3 py-2">{children}</p>
);

/** Fills a view that has nothing to show, and says why. */
export const CenterNote = ({ children }: { children: ReactNode }) => (
  <Blank>
    <p className="text-small text-dim">{children}</p>
  </Blank>
);

/** Shows that a file's diff is loading. A quick one shows nothing, so that the rows below move only once. */
export const LoadingBody = () =>
  useDeferredLoading(true) && (
    <div role="status" aria-label="Loading" className="flex justify-center py-2">
      <Spinner />
    </div>
  );
