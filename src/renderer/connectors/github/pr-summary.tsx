/*
 * Shows a pull request either as a short card or as a full page, and offers a status line about
 * its checks and conflicts. PRSummary only chooses: the panel variant goes to PRPage, the card to
 * ShortPR, which puts together the pills and counts from pr-facts. PRTopStatus is exported on its
 * own and passes the check runs on to Checks. Everything is derived from the pr prop at each
 * render.
 */
import { TriangleAlert } from 'lucide-react';
import { OutsideLink } from '../../references/outside-link';
import { prStateKind } from '../../references/pull-request';
import { CIStatusIcon } from '../../references/pull-request-glyphs';
import { prBodySnippet } from '../../references/pull-request-text';
import { relativeAgo } from '../../references/reference-times';
import { BranchPill, DiffBit, StatePill, StatsStrip } from './pr-facts';
import { PRPage } from './pr-page';
import type { PRDetail } from './pull-request-detail';

interface PRSummaryProps {
  pr: PRDetail;
  /** In a card, or as a page of the side panel. */
  variant?: 'card' | 'panel';
}

export const PRSummary = ({ pr, variant = 'card' }: PRSummaryProps) =>
  variant === 'panel' ? <PRPage pr={pr} /> : <ShortPR pr={pr} />;

function ShortPR({ pr }: { pr: PRDetail }) {
  const { title, url, author, activity, body, base, head } = pr;
  // Without a time, the verb is dropped along with it, so "merged" never stands there alone. The
  // filter also removes an absent author, which keeps stray spaces out of the joined line.
  const ago = relativeAgo(activity.at);
  const snippet = prBodySnippet(body);
  // The two lower rows get their top padding only when they have content. This relies on
  // StatsStrip and DiffBit rendering no element at all when their numbers are unknown.
  return (
    <div className="py-3 pr-3 pl-9">
      <OutsideLink url={url} className="text-medium text-highlight block truncate font-medium">
        {title}
      </OutsideLink>
      <p className="text-small text-dim flex flex-wrap items-center gap-2 pt-1.5">
        <StatePill kind={prStateKind(pr)} />
        <span className="truncate">{[author, ago && `${activity.verb} ${ago}`].filter(Boolean).join(' ')}</span>
      </p>
      {snippet && <p className="text-normal text-primary max-w-measure mt-2.5 line-clamp-4 wrap-anywhere">{snippet}</p>}
      <div className="flex flex-wrap gap-x-4 gap-y-1 not-empty:pt-3">
        <StatsStrip pr={pr} />
      </div>
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 not-empty:pt-2.5">
        {base && <BranchPill name={base} />}
        {(base || head) && <span className="text-faint">←</span>}
        {head && <BranchPill name={head} />}
        <DiffBit pr={pr} />
      </div>
    </div>
  );
}

/** Whether a pull request could be merged: what its checks say, and whether it conflicts. */
export function PRTopStatus({ pr: { state, merged, mergeableState, checkRuns } }: { pr: PRDetail }) {
  // A "dirty" state counts only while the pull request is open and not merged, so a closed one
  // shows no conflict.
  const hasConflicts = state === 'open' && !merged && mergeableState === 'dirty';
  return (
    <>
      {checkRuns && <Checks runs={checkRuns} />}
      {hasConflicts && (
        <span className="text-error-ink flex items-center gap-1.5">
          <TriangleAlert size={12} aria-hidden="true" />
          Conflicts
        </span>
      )}
    </>
  );
}

function Checks({ runs: { total, success, pending, failures } }: { runs: NonNullable<PRDetail['checkRuns']> }) {
  const failed = failures.length;
  // One failure outweighs runs that are still pending, and pending outweighs success: 5 runs with
  // 3 successes, 1 pending and 1 failure give "failing" next to "3/5 checks".
  const state = failed > 0 ? 'failing' : pending > 0 ? 'pending' : 'passing';
  return (
    <span className="flex items-center gap-1.5 tabular-nums">
      <CIStatusIcon ci={{ state, total, passed: success, failed, pending }} size={12} />
      {success}/{total} checks
    </span>
  );
}
