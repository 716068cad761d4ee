/*
 * Small presentational pieces for a pull request: its state, a branch name, its counts and the
 * size of its diff. None of them keeps state or loads anything; what they draw follows from their
 * props alone. Null stands for a number that is not known and is left out, while the two line
 * counts also go through boxKinds, which turns them into a row of coloured squares.
 */
import { counted } from '@vorn/client-core/text/counted';
import { CircleCheck, FileText, GitCommitHorizontal, type LucideIcon, MessageSquare } from 'lucide-react';
import type { PRStateKind } from '../../references/pull-request';
import { PRStateIcon } from '../../references/pull-request-icons';
import { type BoxKind, boxKinds } from './diff-boxes';
import type { PRDetail } from './github-answers';

/**
 * Typed as a Record over PRStateKind, so a new kind of state fails to compile until it has a label
 * and a style here.
 */
const PILLS: Record<PRStateKind, { label: string; style: string }> = {
  open: { label: 'Open', style: 'bg-success-ink' },
  merged: { label: 'Merged', style: 'bg-pr-merged' },
  closed: { label: 'Closed', style: 'bg-error-ink' },
  draft: { label: 'Draft', style: 'bg-pr-draft' },
  queued: { label: 'Queued', style: 'bg-warning-ink' },
};

export function StatePill({ kind, size = 'default' }: { kind: PRStateKind; size?: 'default' | 'big' }) {
  const { label, style } = PILLS[kind];
  const isBig = size === 'big';
  return (
    <span
      className={`text-on-button inline-flex shrink-0 items-center gap-1 rounded-full align-middle font-medium ${style} ${isBig ? 'text-medium h-pill mr-1 px-2.5' : 'text-small h-5 px-2'}`}
    >
      <PRStateIcon kind={kind} size={isBig ? 15 : 13} colorClassName="" nudge={false} />
      {label}
    </span>
  );
}

export const BranchPill = ({ name }: { name: string }) => (
  <span className="bg-surface-active text-muted rounded-small inline-block max-w-60 truncate px-1.5 align-middle font-mono text-[11.5px] leading-[18px]">
    {name}
  </span>
);

/** The numbers of commits, comments, checks and files. Those that are unknown are left out. */
export function StatsStrip({
  pr: { commits, comments, checkRuns, ci, changedFiles },
}: {
  pr: Pick<PRDetail, 'commits' | 'comments' | 'checkRuns' | 'ci' | 'changedFiles'>;
}) {
  // Zero comments or checks turn into null through `||` and vanish like unknown ones, while zero
  // commits or files are still shown. checkRuns wins over ci whenever it is present: with a total
  // of 0 there, no check count appears even if ci has one.
  const stats: [LucideIcon, number | null, string][] = [
    [GitCommitHorizontal, commits, 'commit'],
    [MessageSquare, comments || null, 'comment'],
    [CircleCheck, (checkRuns ?? ci)?.total || null, 'check'],
    [FileText, changedFiles, 'file'],
  ];
  // The nouns double as React keys, so they have to differ from each other.
  return stats.map(
    ([Icon, count, noun]) =>
      count !== null && (
        <span key={noun} className="text-small text-dim flex items-center gap-1.5 whitespace-nowrap tabular-nums">
          <Icon size={13} aria-hidden="true" />
          {counted(count, noun)}
        </span>
      ),
  );
}

const BOX_CLASS: Record<BoxKind, string> = { add: 'bg-success', del: 'bg-error', neutral: 'bg-surface-pressed' };

export function DiffBit({ pr: { additions, deletions } }: { pr: Pick<PRDetail, 'additions' | 'deletions'> }) {
  // One known side is enough to draw: 10 added and null removed shows "+10" without a minus
  // number, followed by five squares for additions.
  if (additions === null && deletions === null) return null;
  return (
    <span className="text-small ml-auto flex shrink-0 items-center gap-1.5 font-mono tabular-nums">
      {additions !== null && <span className="text-success-ink">+{additions}</span>}
      {deletions !== null && <span className="text-error-ink">−{deletions}</span>}
      <span aria-hidden="true" className="ml-0.5 flex gap-0.5">
        {boxKinds(additions, deletions).map((kind, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the boxes never move
          <span key={place} className={`rounded-hit size-2 ${BOX_CLASS[kind]}`} />
        ))}
      </span>
    </span>
  );
}
