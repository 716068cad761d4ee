import { Line } from '../../gallery/line';
import type { CommitEntry } from './commit-file';
import { CommitPage, type CommitState } from './commit-view';

export const title = 'Git: a commit';

const PATCH = `--- a/src/time.ts
+++ b/src/time.ts
@@ -1,3 +1,4 @@
 export const MINUTE = 60_000;
 
-export const now = () => Date.now();
+/** The bank needs a moment longer than it says. */
+export const GRACE = MINUTE;
`;

const FILE = { origPath: null, additions: null, deletions: null, binary: false, patch: null, patchOmitted: false };
const ENTRIES: CommitEntry[] = [
  { ...FILE, path: 'src/time.ts', kind: 'modified', additions: 2, deletions: 1, patch: PATCH },
  { ...FILE, path: 'assets/deck-plan.png', kind: 'added', binary: true },
  { ...FILE, path: 'docs/holds.md', origPath: 'docs/seat-locks.md', kind: 'renamed', additions: 2, deletions: 2 },
  { ...FILE, path: 'src/seats/legacy-lock.ts', kind: 'deleted', deletions: 58 },
];

const INFO = {
  oid: '8c21f0a',
  parents: ['f3a9c44', '5d0e1b7'],
  authorName: 'Mira Holt',
  authorEmail: 'mira@skerry.example',
  authoredAt: '2026-05-21T14:32:00+02:00',
  committedAt: '2026-05-21T14:32:00+02:00',
  subject: 'Hold a seat for as long as its payment is open',
  message: `Hold a seat for as long as its payment is open

A hold lasted five minutes, but on Sundays the bank takes up to **fifteen**:

- after minute five the seat looked free,
- and the next guest could book it too.
`,
  messageTruncated: false,
};

const STATES: [label: string, state: CommitState][] = [
  ['merge', { kind: 'ready', data: { info: INFO, entries: ENTRIES, truncatedAt: 4 } }],
  ['loading', { kind: 'loading' }],
  ['gone', { kind: 'note', text: 'This commit no longer exists in the repository.' }],
  ['failed', { kind: 'note', text: "Couldn't load this commit." }],
];

export default function CommitSamples() {
  return STATES.map(([label, commit]) => (
    <Line key={label} label={label}>
      <div className="border-line-faint bg-popover-bg rounded-card flex h-90 w-120 flex-col overflow-hidden border">
        <CommitPage target={{ deviceId: 'server', workdir: '/srv' }} oid="8c21f0a" commit={commit} />
      </div>
    </Line>
  ));
}
