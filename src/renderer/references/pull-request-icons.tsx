import {
  CircleCheck,
  CircleDotDashed,
  CircleX,
  GitMerge,
  GitPullRequest,
  GitPullRequestClosed,
  GitPullRequestDraft,
  Hourglass,
  type LucideIcon,
  MessageSquare,
} from 'lucide-react';
import type { CISummary, PRStateKind } from './pull-request';

const PR_STATES: Record<PRStateKind, { Icon: LucideIcon; color: string }> = {
  open: { Icon: GitPullRequest, color: 'text-success-ink' },
  draft: { Icon: GitPullRequestDraft, color: 'text-pr-draft' },
  closed: { Icon: GitPullRequestClosed, color: 'text-error-ink' },
  merged: { Icon: GitMerge, color: 'text-pr-merged' },
  queued: { Icon: Hourglass, color: 'text-warning-ink' },
};

interface PRStateIconProps {
  kind: PRStateKind;
  /** Pixels. */
  size?: number;
  /** Instead of the state's own colour. */
  colorClassName?: string;
  /** Puts the glyph on the line of the text beside it. */
  nudge?: boolean;
}

export function PRStateIcon({ kind, size = 14, colorClassName, nudge = true }: PRStateIconProps) {
  const { Icon, color } = PR_STATES[kind];
  return (
    <span className={`inline-flex shrink-0 ${nudge ? 'translate-y-px' : ''} ${colorClassName ?? color}`}>
      <Icon size={size} aria-hidden="true" />
    </span>
  );
}

const CI_STATES: Record<CISummary['state'], { Icon: LucideIcon; color: string; label: string }> = {
  passing: { Icon: CircleCheck, color: 'text-success-ink', label: 'Checks pass' },
  pending: { Icon: CircleDotDashed, color: 'text-warning-ink', label: 'Checks are running' },
  failing: { Icon: CircleX, color: 'text-error-ink', label: 'Checks fail' },
};

export function CIStatusIcon({ ci, size }: { ci: CISummary; size: number }) {
  const { Icon, color, label } = CI_STATES[ci.state];
  return <Icon size={size} role="img" aria-label={label} className={`shrink-0 ${color}`} />;
}

export const CommentIcon = ({ size }: { size: number }) => <MessageSquare size={size} className="shrink-0" />;

export function CommentCount({ count, glyphSize }: { count: number | null; glyphSize: number }) {
  if (!count || count < 0) return null;
  return (
    <span className="text-faint text-small ml-auto flex shrink-0 items-center gap-1 tabular-nums">
      <CommentIcon size={glyphSize} />
      <span className="min-w-[2ch] text-right">{count}</span>
    </span>
  );
}
