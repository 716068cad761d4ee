import { type PullRequest, prLabel, prStateKind } from './pull-request';
import { CIStatusIcon, CommentCount, PRStateIcon } from './pull-request-icons';
import { prBodySnippet } from './pull-request-snippet';
import { ReferenceChip } from './reference-chip';

const SNIPPET_LENGTH = 200;

interface GitHubPRChipProps {
  pr: PullRequest;
  /** "owner/repository#number". */
  refKey?: string;
}

/** A cited pull request. */
export function GitHubPRChip({ pr, refKey }: GitHubPRChipProps) {
  return (
    <ReferenceChip
      kind="github_pr"
      refKey={refKey}
      url={pr.url}
      title={pr.title}
      icon={<PRStateIcon kind={prStateKind(pr)} nudge={false} />}
      label={prLabel(pr)}
      card={<PRPreview pr={pr} />}
      cardWidth={340}
    />
  );
}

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
