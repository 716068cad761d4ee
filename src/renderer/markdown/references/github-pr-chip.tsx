import { type PullRequest, prStateKind } from './pull-request';
import { CIStatusIcon, CommentIcon, PRStateIcon } from './pull-request-glyphs';
import { prBodySnippet } from './pull-request-text';
import { ReferenceChip } from './reference-chip';
import { referenceTarget, useReferencePanel, webOpener } from './reference-target';
import { useWarmReference } from './use-warm-reference';

const SNIPPET_LENGTH = 200;

interface GitHubPRChipProps {
  pr: PullRequest;
  /** "owner/repository#number". */
  refKey?: string;
}

/** A cited pull request. */
export function GitHubPRChip({ pr, refKey }: GitHubPRChipProps) {
  useWarmReference('github_pr', refKey);
  const label = prLabel(pr);
  const openPanel = useReferencePanel('github_pr', refKey, () => pr.title || label);
  return (
    <ReferenceChip
      kind="github_pr"
      target={referenceTarget(openPanel, webOpener(pr.url))}
      icon={<PRStateIcon kind={prStateKind(pr)} nudge={false} />}
      label={label}
      card={<PRPreview pr={pr} />}
      cardWidth={340}
    />
  );
}

export const prLabel = ({ number }: PullRequest) => (number === null ? 'Pull request' : `#${number}`);

function PRPreview({ pr }: { pr: PullRequest }) {
  const snippet = prBodySnippet(pr.body, SNIPPET_LENGTH);
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex items-center gap-1.5">
        <PRStateIcon kind={prStateKind(pr)} nudge={false} />
        <span className="text-highlight truncate font-semibold">{pr.title}</span>
        {pr.ci && <CIStatusIcon ci={pr.ci} size={14} />}
      </div>
      {snippet && <p className="text-muted line-clamp-2">{snippet}</p>}
      <div className="text-faint text-small flex items-center gap-2">
        <span className="truncate">
          {prLabel(pr)}
          {pr.author && ` by ${pr.author}`}
        </span>
        <CommentCount count={pr.comments} glyphSize={12} />
      </div>
    </div>
  );
}

export function CommentCount({ count, glyphSize }: { count: number | null; glyphSize: number }) {
  if (!count || count < 0) return null;
  return (
    <span className="text-faint text-small ml-auto flex shrink-0 items-center gap-1 tabular-nums">
      <CommentIcon size={glyphSize} />
      {count}
    </span>
  );
}
