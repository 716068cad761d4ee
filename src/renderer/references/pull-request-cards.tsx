import { useReferenceTarget } from './open-reference';
import { type PullRequest, prLabel, prStateKind } from './pull-request';
import { CIStatusIcon, CommentCount, PRStateIcon } from './pull-request-icons';
import { ReferenceCard, ReferenceRow } from './reference-card';
import { relativeAgo } from './reference-times';

interface PRRowProps {
  pr: PullRequest;
  refKey?: string;
}

export function PRRow({ pr, refKey }: PRRowProps) {
  const target = useReferenceTarget('github_pr', refKey, pr.url, pr.title || prLabel(pr));
  const { author, activity } = pr;
  const about = [prLabel(pr), author && `by ${author}`, `was ${activity.verb}`, relativeAgo(activity.at)];
  return (
    <ReferenceRow target={target} className="py-1.5">
      <div className="text-medium flex items-center gap-1.5">
        <PRStateIcon kind={prStateKind(pr)} nudge={false} />
        <span className="text-highlight truncate font-semibold">{pr.title}</span>
        {pr.ci && <CIStatusIcon ci={pr.ci} size={14} />}
        <CommentCount count={pr.comments} glyphSize={13} />
      </div>
      <div className="text-small text-dim truncate pl-5">{about.filter(Boolean).join(' ')}</div>
    </ReferenceRow>
  );
}

interface EmbeddedPRCardsProps {
  prs: readonly PullRequest[];
  /** One for each of the pull requests. */
  refKeys?: readonly string[];
}

export function EmbeddedPRCards({ prs, refKeys }: EmbeddedPRCardsProps) {
  if (prs.length === 0) return null;
  return (
    <ReferenceCard>
      {prs.map((pr, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one thing can be cited twice
        <PRRow key={`${pr.id}-${index}`} pr={pr} refKey={refKeys?.[index]} />
      ))}
    </ReferenceCard>
  );
}
