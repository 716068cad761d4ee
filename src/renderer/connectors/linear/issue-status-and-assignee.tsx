import type { ReactNode } from 'react';
import { PriorityBars } from '../../references/issue-cards';
import { StatusIcon } from '../../references/linear-icons';
import { Avatar, UnassignedAvatar } from '../../references/people';
import type { IssueDetail } from './linear-answers';

const PRIORITY_LABELS = ['No priority', 'Urgent', 'High', 'Medium', 'Low'];

/** Returns the issue's state, its priority and the person who works on it. */
export function factsOf({ status, statusType, priority, assignee }: IssueDetail): [name: string, fact: ReactNode][] {
  const value = priority?.value ?? 0;
  return [
    [
      'status',
      <>
        <StatusIcon statusType={statusType} statusName={status} />
        <span className="truncate">{status || 'No status'}</span>
      </>,
    ],
    [
      'priority',
      <>
        <PriorityBars value={value} />
        <span className="truncate">{priority?.name || (PRIORITY_LABELS[value] ?? PRIORITY_LABELS[0])}</span>
      </>,
    ],
    [
      'assignee',
      <>
        {assignee ? <Avatar name={assignee} /> : <UnassignedAvatar />}
        <span className="truncate">{assignee || 'Unassigned'}</span>
      </>,
    ],
  ];
}
