import { OutsideLink } from '../../references/outside-link';
import { OutsideMarkdown } from '../page/outside-text';
import { cleanTruncatedDescription, linkifyDescription } from './description';
import type { IssueDetail } from './issue-detail';
import { factsOf } from './issue-facts';
import { IssuePage } from './issue-page';

interface IssueSummaryProps {
  issue: IssueDetail;
  /** In a card, or as a page of the side panel. */
  variant?: 'card' | 'panel';
}

export const IssueSummary = ({ issue, variant = 'card' }: IssueSummaryProps) =>
  variant === 'panel' ? <IssuePage issue={issue} /> : <ShortIssue issue={issue} />;

function ShortIssue({ issue }: { issue: IssueDetail }) {
  const description = cleanTruncatedDescription(issue.description).trim();
  return (
    <div className="py-3 pr-3 pl-9">
      <OutsideLink url={issue.url} className="text-medium text-highlight block truncate font-medium">
        {issue.title}
      </OutsideLink>
      <div className="text-small text-muted flex flex-wrap items-center gap-x-4 gap-y-1 pt-1.5 *:flex *:min-w-0 *:items-center *:gap-1.5">
        {factsOf(issue).map(([name, fact]) => (
          <span key={name}>{fact}</span>
        ))}
        <span className="text-faint">{issue.id}</span>
      </div>
      {description && (
        <div className="[&_.markdown-content]:text-normal [&_.markdown-content]:text-muted pt-2.5 [&_:is(h1,h2,h3)]:mt-1.5 [&_:is(h1,h2,h3)]:text-[length:inherit] [&_:is(h1,h2,h3)]:text-inherit">
          <OutsideMarkdown text={linkifyDescription(description)} />
        </div>
      )}
    </div>
  );
}
