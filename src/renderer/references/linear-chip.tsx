import { StatusIcon } from './linear-icons';
import type { LinearIssue } from './linear-issue';
import { LabelPill } from './linear-label';
import { Avatar, UnassignedAvatar } from './people';
import { ReferenceChip } from './reference-chip';

const LABELS_SHOWN = 2;

interface LinearChipProps {
  issue: LinearIssue;
  /** The issue's identifier. */
  refKey?: string;
}

/** A cited issue. */
export function LinearChip({ issue, refKey }: LinearChipProps) {
  return (
    <ReferenceChip
      kind="linear"
      refKey={refKey}
      url={issue.url}
      title={issue.title}
      icon={<StatusIcon statusType={issue.statusType} statusName={issue.status} />}
      label={issue.id}
      card={<IssuePreview issue={issue} />}
      cardWidth={320}
    />
  );
}

export function IssuePreview({ issue: { id, title, status, statusType, assignee, labels } }: { issue: LinearIssue }) {
  return (
    <div className="flex flex-col gap-1.5">
      <div className="text-muted flex items-center gap-1.5">
        <StatusIcon statusType={statusType} statusName={status} />
        <span className="shrink-0">{id}</span>
        {status && <span className="truncate">· {status}</span>}
      </div>
      <p className="text-highlight line-clamp-3 font-medium">{title}</p>
      <div className="text-muted text-small flex items-center gap-1.5">
        {assignee ? <Avatar name={assignee} /> : <UnassignedAvatar />}
        <span className="flex-1 truncate">{assignee}</span>
        {labels.slice(0, LABELS_SHOWN).map((label) => (
          <LabelPill key={label} name={label} />
        ))}
      </div>
    </div>
  );
}
