/*
 * Lays out a whole pull request: title, state and branches, numbers, then the conversation and the
 * timeline. `PRPage` hands the same `PRDetail` to its sections, and the conversation and the
 * timeline leave themselves out when they have nothing to show. `PRTopStatus` is not part of the
 * page; whoever shows the page places it above. Nothing here fetches or keeps state, so what is
 * drawn follows from the `PRDetail` alone.
 */
import { counted } from '@vorn/client-core/text/counted';
import { GitCommitHorizontal, TriangleAlert, UserRoundPlus } from 'lucide-react';
import { OutsideLink } from '../../references/outside-link';
import { prStateKind } from '../../references/pull-request';
import { CIStatusIcon, PRStateIcon } from '../../references/pull-request-icons';
import { GrowingRows } from '../card/growing-rows';
import { ActivityRow, type ActivityRowProps } from '../page/activity-row';
import { CommentBox, Person } from '../page/comment-box';
import { CommentList } from '../page/comment-list';
import { OutsideText } from '../page/outside-text';
import type { PRDetail } from './github-answers';
import { GitHubAvatar } from './github-avatar';
import { PRReviewThreadBox } from './pr-review-thread';
import { BranchPill, DiffBit, StatePill, StatsStrip } from './pr-state-and-numbers';

/** A pull request as a page: what it is about, what people say of it, and what happened to it. */
export function PRPage({ pr }: { pr: PRDetail }) {
  // `commits`, `base` and `head` can be null. An unknown count is dropped from the sentence while
  // a count of 0 is still told, and an unknown branch becomes a question mark, as in "merged 2
  // commits into ? from ?".
  const { number, title, author, merged, commits, base, head } = pr;
  return (
    <>
      <h1 className="text-largest text-highlight font-medium wrap-anywhere">
        {title} <span className="text-muted font-normal whitespace-nowrap">#{number}</span>
      </h1>
      <p className="text-normal text-muted pt-2.5 leading-7 wrap-anywhere">
        <StatePill kind={prStateKind(pr)} size="big" /> {author && <Person name={author} />}{' '}
        {merged ? 'merged' : 'wants to merge'} {commits !== null && counted(commits, 'commit')} into{' '}
        <BranchPill name={base ?? '?'} /> from <BranchPill name={head ?? '?'} />
      </p>
      <div className="border-line-faint flex flex-wrap items-center gap-x-4 gap-y-1 border-b pt-2.5 pb-3.5">
        <StatsStrip pr={pr} />
        <DiffBit pr={pr} />
      </div>
      <Conversation pr={pr} />
      <PRActivity pr={pr} />
    </>
  );
}

/** Stands over the page and tells whether the pull request could be merged: what its checks say, and conflicts. */
export function PRTopStatus({ pr: { state, merged, mergeableState, checkRuns } }: { pr: PRDetail }) {
  // Conflicts matter only while a merge is still to come, so a closed or merged pull request does
  // not show them even if it is still marked "dirty".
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
  // One failure outweighs checks that are still pending: with 1 failed and 3 pending the state is
  // "failing". "passing" means that nothing failed and nothing is pending.
  const state = failed > 0 ? 'failing' : pending > 0 ? 'pending' : 'passing';
  return (
    <span className="flex items-center gap-1.5 tabular-nums">
      <CIStatusIcon ci={{ state, total, passed: success, failed, pending }} size={12} />
      {success}/{total} checks
    </span>
  );
}

function Conversation({ pr: { author, body, createdAt, recentComments, reviewThreads } }: { pr: PRDetail }) {
  // The description is given the shape of a comment so that it can share the comments' box. With
  // no picture address of its own, the avatar is looked up by login.
  const description = { author, avatarUrl: null, body: body ?? '', createdAt, url: null };
  // A body of nothing but white space gets no box. Trimming serves this test alone; the text is
  // shown as it came.
  const comments = description.body.trim() ? [description, ...recentComments] : recentComments;
  // Review threads follow after the comments and are not sorted among them by time.
  const boxes = [
    ...comments.map(({ avatarUrl, body, ...comment }) => (
      <CommentBox key={comment.createdAt} {...comment} avatar={<GitHubAvatar login={comment.author} src={avatarUrl} />}>
        <OutsideText text={body} />
      </CommentBox>
    )),
    ...reviewThreads.map((thread) => <PRReviewThreadBox key={`${thread.path}:${thread.line}`} thread={thread} />),
  ];
  // An empty conversation gives `false`, which React draws as nothing, so the padding goes as
  // well.
  return (
    boxes.length > 0 && (
      <div className="pt-4">
        <CommentList boxes={boxes} />
      </div>
    )
  );
}

/** The pull request's history, from the oldest event to the latest. */
function PRActivity({ pr }: { pr: PRDetail }) {
  // Rows are put together by kind: opening, commits, reviews, requested reviews, ending. Within a
  // kind they keep the order of their list, and no times are compared.
  const { author, createdAt, draft, recentCommits, reviews, reviewers, activity, merged, mergedBy } = pr;
  // Missing events leave a falsy entry, which the filter at the end removes. Reviewers pass
  // through a `Set` because their login is the key, and a login listed twice would give two rows
  // the same key. The verb "opened" means that nothing has ended the pull request yet, so there is
  // no last row. A closing without a merge is put down to "A team member", as `mergedBy` names
  // only who merged.
  const rows = [
    (author || createdAt) && (
      <TimelineRow key="opened" icon={<Reviewer login={author} />} at={createdAt}>
        {author && <Person name={author} />} opened the {draft && 'draft '}pull request
      </TimelineRow>
    ),
    ...recentCommits.map(({ sha, message, author, date, url }, index) => (
      <TimelineRow
        // biome-ignore lint/suspicious/noArrayIndexKey: the list may name a commit twice
        key={`commit-${index}`}
        icon={<GitCommitHorizontal size={11} />}
        at={date}
      >
        {author && <Person name={author} />} committed {message}{' '}
        <OutsideLink url={url} className="text-small font-mono">
          {sha}
        </OutsideLink>
      </TimelineRow>
    )),
    ...reviews.map(({ author, avatarUrl, state, submittedAt }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: reviews have no names of their own
      <TimelineRow key={`review-${index}`} icon={<Reviewer login={author} src={avatarUrl} />} at={submittedAt}>
        <Person name={author || 'A reviewer'} /> <Verdict state={state} />
      </TimelineRow>
    )),
    ...[...new Set(reviewers)].map((login) => (
      <TimelineRow key={`asked-${login}`} icon={<UserRoundPlus size={14} />}>
        Review requested from <Person name={login} />
      </TimelineRow>
    )),
    activity.verb !== 'opened' && (
      <TimelineRow
        key="ended"
        icon={<PRStateIcon kind={merged ? 'merged' : 'closed'} size={15} nudge={false} />}
        at={activity.at}
      >
        {merged && mergedBy ? <Person name={mergedBy} /> : 'A team member'} {activity.verb} the pull request
      </TimelineRow>
    ),
  ].filter(Boolean);
  // Stops before the wrapper, whose `before:` line would otherwise be drawn with no rows on it.
  if (rows.length === 0) return null;
  // The line is 1px wide and starts at 11px, so its middle lies at 11.5px: the middle of the 23px
  // icon that `TimelineRow` sets.
  return (
    <div className="before:bg-line relative mt-6 flex flex-col gap-3 before:absolute before:inset-y-1 before:left-[11px] before:w-px">
      <GrowingRows rows={rows} rowPx={35} className="flex flex-col gap-3" />
    </div>
  );
}

/**
 * Without a login there is nobody to picture, so the icon of an open pull request takes the place,
 * even if `src` is given. At 21px the avatar stays within the 23px icon.
 */
const Reviewer = ({ login, src }: { login: string | null; src?: string | null }) =>
  login ? <GitHubAvatar login={login} src={src} size={21} /> : <PRStateIcon kind="open" size={15} nudge={false} />;

/**
 * Lower case makes "APPROVED" and "approved" the same verdict. Any state not named here, such as a
 * mere comment, reads "reviewed".
 */
function Verdict({ state }: { state: string }) {
  switch (state.toLowerCase()) {
    case 'approved':
      return <span className="text-success-ink">approved these changes</span>;
    case 'changes_requested':
      return <span className="text-error-ink">requested changes</span>;
    default:
      return 'reviewed';
  }
}

/** An event whose icon covers the line that joins the rows. */
const TimelineRow = (row: ActivityRowProps) => (
  <ActivityRow {...row} iconClass="bg-popover-bg relative size-[23px] rounded-full" />
);
