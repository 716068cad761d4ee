import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { LinearLogo } from '../../brands/linear-logo';
import { OutsideLink } from '../../references/outside-link';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { firstText } from '../../tools/first-text';
import { CardScrollRegion, ConnectorDetailCard } from '../card/connector-card';
import { OutsideMarkdown } from '../page/outside-text';
import { cleanTruncatedDescription, linkifyDescription } from './description';
import { IssuePage } from './issue-page';
import { factsOf } from './issue-status-and-assignee';
import { type IssueDetail, parseIssueDetail, SAVE_TOOL } from './linear-answers';

interface LinearGetIssueCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** An issue that the agent has read, made or changed. */
export function LinearGetIssueCard({ tc, collapsed }: LinearGetIssueCardProps) {
  const issue = parseIssueDetail(tc);
  return (
    <ConnectorDetailCard tc={tc} collapsed={collapsed} header={issueHeader(tc)} {...LINEAR_CARD}>
      {issue && (
        <CardScrollRegion className="max-h-50">
          <IssueSummary issue={issue} />
        </CardScrollRegion>
      )}
    </ConnectorDetailCard>
  );
}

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

/** The icon and messages that all cards of Linear share. */
export const LINEAR_CARD = {
  icon: <LinearLogo size={14} className="relative bottom-px" />,
  loadingLabel: 'Querying Linear…',
  errorFallback: 'Linear request failed.',
};

type IssueAction = 'get' | 'create' | 'update';

const ACTION_HEADERS: Record<IssueAction, { running: string; done: string; failed: string }> = {
  get: { running: 'Loading', done: 'Loaded', failed: 'Issue failed' },
  create: { running: 'Creating', done: 'Created', failed: 'Create failed' },
  update: { running: 'Updating', done: 'Updated', failed: 'Update failed' },
};

function actionFor(call: ToolCallInfo): IssueAction {
  if (callToolName(call) !== SAVE_TOOL) return 'get';
  return firstText(callArgs(call).id) ? 'update' : 'create';
}

/** Returns a header like "Updated MAP-17". */
export function issueHeader(call: ToolCallInfo): string {
  const { running, done, failed } = ACTION_HEADERS[actionFor(call)];
  if (isToolError(call)) return failed;
  const name = firstText(parseIssueDetail(call)?.id, callArgs(call).id) ?? 'issue';
  return `${isToolRunning(call) ? running : done} ${name}`;
}
