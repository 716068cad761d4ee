import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { LinearLogo } from '../../brands/linear-logo';
import { callArgs, callToolName } from '../../tools/connector-calls';
import { firstText } from '../../tools/first-text';
import { CardScrollRegion } from '../card/card-scroll-region';
import { ConnectorDetailCard } from '../card/connector-detail-card';
import { IssueSummary } from './issue-summary';
import { parseIssueDetail, SAVE_TOOL } from './linear-calls';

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
