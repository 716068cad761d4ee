import { connectorCall } from '../sample-calls';
import { LinearGetIssueCard } from './linear-get-issue-card';
import { LinearListIssuesCard } from './linear-list-issues-card';
import { sampleIssue, sampleIssues } from './sample-issues';

export const title = 'Issues in cards';

const list = { tool: 'mcp_linear_list_issues', args: { team: 'Skerry', limit: 3 } };
const get = { tool: 'mcp_linear_get_issue', args: { id: sampleIssue.id } };
const save = { tool: 'mcp_linear_save_issue', args: { title: 'Say where the dogs may sit' } };
const listed = connectorCall({ ...list, structured: { issues: sampleIssues, hasNextPage: true } });

const LISTS = [
  [connectorCall({ ...list, status: 'running' })],
  [listed, connectorCall({ ...list, status: 'running' })],
  [listed],
  [connectorCall({ ...list, structured: { issues: [] } })],
  [connectorCall({ ...list, isError: true })],
];

const DETAILS = [
  connectorCall({ ...get, status: 'running' }),
  connectorCall({ ...get, structured: sampleIssue }),
  connectorCall({ ...save, structured: { id: 'SKY-96', title: save.args.title } }),
  connectorCall({ ...save, isError: true, result: 'The team "Skerry" has no project "Dogs".' }),
];

export default function LinearSamples() {
  return (
    <div className="flex w-full flex-col gap-3">
      {LISTS.map((tcs, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never move
        <LinearListIssuesCard key={index} tcs={tcs} collapsed={false} />
      ))}
      {DETAILS.map((tc, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never move
        <LinearGetIssueCard key={index} tc={tc} collapsed={false} />
      ))}
    </div>
  );
}
