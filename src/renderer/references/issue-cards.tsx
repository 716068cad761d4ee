import { PriorityBarsIcon, StatusIcon } from './linear-icons';
import type { LinearIssue } from './linear-issue';
import { LabelPill } from './linear-label';
import { useReferenceTarget } from './open-reference';
import { Avatar, UnassignedAvatar } from './people';
import { ReferenceCard, ReferenceRow } from './reference-card';
import { formatShortDate } from './reference-times';

const LABELS_SHOWN = 2;

export const PriorityBars = ({ value }: { value: number }) => (
  <span className="text-muted inline-flex size-3.5 shrink-0">
    <PriorityBarsIcon value={value} />
  </span>
);

/** What the rows of one list share, so that their columns line up. */
export interface IssueColumns {
  /** Gives the column of ids the same width in every row. */
  widestId: string;
  /** Whether any issue has such a date. Otherwise there is no column for it. */
  hasCreated: boolean;
  hasUpdated: boolean;
}

const IdCell = ({ id, widestId }: Pick<LinearIssue, 'id'> & Pick<IssueColumns, 'widestId'>) => (
  <span className="text-muted grid max-w-40 shrink-0 overflow-hidden whitespace-nowrap tabular-nums *:col-start-1 *:row-start-1">
    <span>{id}</span>
    <span aria-hidden="true" className="invisible">
      {widestId}
    </span>
  </span>
);

interface IssueRowProps extends IssueColumns {
  issue: LinearIssue;
  refKey?: string;
  /** The class for the row's height. */
  height?: string;
}

export function IssueRow({ issue, refKey, height = 'h-9', widestId, hasCreated, hasUpdated }: IssueRowProps) {
  const { id, title, url, status, statusType, assignee, labels, priority, createdAt, updatedAt } = issue;
  const target = useReferenceTarget('linear', refKey, url, title || id);
  return (
    <ReferenceRow target={target} className={`flex items-center gap-2 ${height}`}>
      <PriorityBars value={priority?.value ?? 0} />
      <IdCell id={id} widestId={widestId} />
      <StatusIcon statusType={statusType} statusName={status} />
      <span className="text-highlight flex-1 truncate">{title}</span>
      {labels.length > 0 && (
        <span className="hidden shrink-0 items-center gap-1 @lg:flex">
          {labels.slice(0, LABELS_SHOWN).map((label) => (
            <LabelPill key={label} name={label} />
          ))}
          {labels.length > LABELS_SHOWN && (
            <span className="text-faint text-small">+{labels.length - LABELS_SHOWN}</span>
          )}
        </span>
      )}
      {assignee ? <Avatar name={assignee} /> : <UnassignedAvatar />}
      {hasCreated && <DateCell time={createdAt} />}
      {hasUpdated && <DateCell time={updatedAt} />}
    </ReferenceRow>
  );
}

const DateCell = ({ time }: { time: string | null }) => (
  <span className="text-faint text-small hidden w-10 shrink-0 text-right whitespace-nowrap tabular-nums @2xl:block">
    {formatShortDate(time)}
  </span>
);

/** Limits the id that sets the column's width. The column has room for fewer letters than this. */
const MAX_ID_CHARS = 40;

export const columnsOf = (
  issues: readonly { id: string; createdAt?: unknown; updatedAt?: unknown }[],
): IssueColumns => ({
  widestId: issues.reduce((widest, { id }) => (id.length > widest.length ? id.slice(0, MAX_ID_CHARS) : widest), ''),
  hasCreated: issues.some(({ createdAt }) => createdAt),
  hasUpdated: issues.some(({ updatedAt }) => updatedAt),
});

/** Returns the rows for a card. `refKeys` has one key for each issue. */
export function issueRows(issues: readonly LinearIssue[], refKeys?: readonly string[]) {
  const columns = columnsOf(issues);
  return issues.map((issue, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: one thing can be cited twice
    <IssueRow key={`${issue.id}-${index}`} issue={issue} refKey={refKeys?.[index]} {...columns} />
  ));
}

interface EmbeddedIssueCardsProps {
  issues: readonly LinearIssue[];
  refKeys?: readonly string[];
}

export function EmbeddedIssueCards({ issues, refKeys }: EmbeddedIssueCardsProps) {
  return issues.length > 0 && <ReferenceCard>{issueRows(issues, refKeys)}</ReferenceCard>;
}
