/*
 * Draws the list card and the detail card in a column, in their loading, loaded, empty and failed
 * states, and the list card closed as well. The sample calls are made once and shared by both
 * kinds of card, while List and Detail fill in the icon and texts that stay the same. Which body
 * appears follows from the calls together with the rows or children. The headers are plain
 * strings, so they have to be kept in step with the calls by hand.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { GithubLogo } from '../../brands/github-logo';
import { SlackLogo } from '../../brands/slack-logo';
import { mcpReportedError } from '../reported-error';
import { connectorCall } from '../sample-calls';
import { ConnectorDetailCard, ConnectorListCard } from './connector-card';

export const title = 'Cards of connected services';

const tool = 'mcp_github_pull_request_read';
const done = connectorCall({ tool });
const running = connectorCall({ tool, status: 'running' });
/**
 * When all calls have failed, the list card shows the result of the first, so two of these give
 * one message.
 */
const failed = connectorCall({ tool, isError: true, result: 'The service did not answer within 30 seconds.' });
/**
 * This call isn't marked as failed: the failure stands only in its result, where mcpReportedError
 * finds it for Detail.
 */
const reported = connectorCall({
  tool,
  result:
    'MCP tool reported error: failed to get pull request: GET https://api.example.com/pulls/409: 404 Not Found []',
});

const TITLES = ['Hold a seat for as long as its payment is open', 'Accessible colours for route maps'];

interface ListProps {
  header: string;
  tcs: readonly ToolCallInfo[];
  titles?: readonly string[];
  collapsed?: boolean;
}

/**
 * The titles are also the keys of the rows, so they must differ within one list.
 */
const List = ({ titles = [], collapsed = false, ...card }: ListProps) => (
  <ConnectorListCard
    {...card}
    collapsed={collapsed}
    icon={<GithubLogo size={14} />}
    loadingLabel="Querying GitHub…"
    errorFallback="GitHub request failed."
    emptyMessage="No matching pull requests."
    rows={titles.map((text) => (
      <p key={text} className="text-medium text-highlight truncate py-1.5 pr-3 pl-9">
        {text}
      </p>
    ))}
  />
);

interface DetailProps {
  header: string;
  tc: ToolCallInfo;
  children?: ReactNode;
}

/**
 * Null children bring up the loading row or, once the call is done, the empty message. An error
 * comes before both.
 */
const Detail = ({ header, tc, children = null }: DetailProps) => (
  <ConnectorDetailCard
    tc={tc}
    collapsed={false}
    icon={<SlackLogo size={14} />}
    header={header}
    loadingLabel="Querying Slack…"
    errorFallback="Slack request failed."
    emptyMessage="Nobody goes by that name."
    errorOverride={mcpReportedError(tc) !== null}
    errorMessage={mcpReportedError(tc)}
  >
    {children}
  </ConnectorDetailCard>
);

export default function ConnectorCardSamples() {
  return (
    <div className="flex w-full flex-col gap-3">
      <List header="Loading PRs (2 searches)" tcs={[running, running]} />
      <List header="Loading PRs (2 searches)" tcs={[done, running]} titles={TITLES} />
      <List header="2 PRs (skerry-line/booking)" tcs={[done]} titles={TITLES} />
      <List header="0 PRs (search: dogs is:open)" tcs={[done]} />
      <List header="PRs failed" tcs={[failed, failed]} />
      <List header="2 PRs (search: seats, in a query that is longer than the header)" tcs={[done]} collapsed />
      <Detail header="Loading Tora Lind" tc={running} />
      <Detail header="Loaded Tora Lind" tc={done}>
        <p className="text-normal text-primary py-2.5 pr-3 pl-9">Harbour office, on Sundays at pier 3.</p>
      </Detail>
      <Detail header="Loaded nobody" tc={done} />
      <Detail header="Profile failed" tc={connectorCall({ tool, isError: true })} />
      <Detail header="Profile failed" tc={reported} />
    </div>
  );
}
