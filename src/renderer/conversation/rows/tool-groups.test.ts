/*
 * Checks how a message's calls are cut into groups, how unchanged groups keep their identity from
 * one run to the next, and how a group reads in one line. The sample calls pass through the rules
 * in `GROUP_RULES`, so the order of those rules is put to the test as well.
 */
import { expect, test } from 'vitest';
import { connectorCall } from '../../connectors/sample-calls';
import { failed, sampleCall } from '../../tools/sample-tool-scope';
import { summaryFor } from './summary/summary-text';
import { groupToolCalls, reconcileGroups } from './tool-groups';

/**
 * Writes each group as its rule and size. Without `compactTerminal` it passes undefined, so that
 * the default options of `groupToolCalls` apply.
 */
const cut = (calls: Parameters<typeof groupToolCalls>[0], compactTerminal?: boolean) =>
  groupToolCalls(calls, compactTerminal === undefined ? undefined : { compactTerminal }).map(
    ({ ruleId, tcs }) => `${ruleId} ${tcs.length}`,
  );

/**
 * The status matters: a call to the same tool whose answer no card can show falls through to the
 * rule 'mcp'.
 */
const prs = connectorCall({ tool: 'mcp_github_list_pull_requests', status: 'running' });
const [bash, read] = [sampleCall('bash'), sampleCall('read_file')];

// Calls join only their direct neighbours, so a kind that returns after another starts a new
// group. The mode counts too: two successive commands stay two groups as cards, but as lines they
// join the read between them.
test.each([
  { name: 'nothing', calls: [], groups: [] },
  {
    name: 'commands as cards',
    calls: [bash, read, bash, bash],
    groups: ['important 1', 'minor 1', 'important 1', 'important 1'],
  },
  { name: 'commands as lines', calls: [bash, read, bash], compactTerminal: true, groups: ['minor 3'] },
  {
    name: 'one tool on files, notes and threads',
    calls: ['src/a.ts', 'memory://a.md', 'threads://projects'].map((path) => sampleCall('read_file', { path })),
    groups: ['minor 1', 'memory 1', 'minor 1'],
  },
  {
    name: 'edits of files and of notes',
    calls: ['src/a.ts', 'memory://a.md'].map((path) => sampleCall('edit_file', { path })),
    groups: ['important 1', 'memory 1'],
  },
  {
    name: 'jobs and timers, which are no cards',
    calls: [sampleCall('spawn_job'), sampleCall('schedule')],
    groups: ['action-marker 2'],
  },
  {
    name: 'connected services, and calls that only look like them',
    calls: [
      sampleCall('mcp_linear_list_issues'),
      sampleCall('call_tool', { tool_name: 'mcp_github_get_issue' }),
      sampleCall('call_tool', { tool_name: 7 }),
      sampleCall('search_tools', { capability_name: 'linear' }),
      sampleCall('search_tools', { capability_name: '' }),
    ],
    groups: ['mcp 2', 'minor 1', 'search-tools 1', 'minor 1'],
  },
  {
    name: 'what services are asked, and an answer that no card can show',
    calls: [
      prs,
      prs,
      connectorCall({ tool: 'mcp_slack_read_thread', status: 'running' }),
      prs,
      connectorCall({ tool: 'mcp_github_list_pull_requests' }),
    ],
    groups: ['github-prs 2', 'slack-messages 1', 'github-prs 1', 'mcp 1'],
  },
  {
    name: 'searches of the web that something else parts',
    calls: [
      sampleCall('web_search'),
      sampleCall('web_search'),
      read,
      sampleCall('web_search'),
      sampleCall('web_fetch'),
    ],
    groups: ['search 2', 'minor 1', 'search 1', 'web-fetch 1'],
  },
])('$name: $groups', ({ calls, compactTerminal, groups }) => {
  expect(cut(calls, compactTerminal)).toEqual(groups);
});

test('groups stay the same objects until one of their calls changes', () => {
  const calls = [read, sampleCall('web_fetch'), sampleCall('schedule')];
  const before = groupToolCalls(calls);
  // The second run builds new groups and a new array, so this holds only if the old ones are
  // handed back.
  expect(reconcileGroups(before, groupToolCalls(calls))).toBe(before);

  // The added call joins the last group, which becomes a new object but keeps its key, the id of
  // its first call.
  const longer = reconcileGroups(before, groupToolCalls([...calls, sampleCall('cancel_job')]));
  expect(longer.map((group, index) => group === before[index])).toEqual([true, true, false]);
  expect(longer[2]?.key).toBe(before[2]?.key);

  // A copy with equal fields counts as a change, since calls are compared by identity.
  const changed = reconcileGroups(
    before,
    groupToolCalls(calls.map((call, index) => (index === 1 ? { ...call } : call))),
  );
  expect(changed.map((group, index) => group === before[index])).toEqual([true, false, true]);
  // The groups that are left are unchanged, yet the list is shorter, so `previous` must not come
  // back.
  expect(reconcileGroups(before, groupToolCalls(calls.slice(0, 2)))).toHaveLength(2);
});

const github = sampleCall('mcp_github-work_get_issue');

// A failed command still reads 'Ran command', unlike a failed deletion, and markers are listed
// once each without a count.
test.each([
  { ruleId: 'minor', done: [read, read, sampleCall('grep')], alone: 'Read file ×2, Searched' },
  {
    ruleId: 'minor',
    done: [
      sampleCall('delete_file', {}, failed),
      sampleCall('grep', {}, { outcome: 'cancelled' }),
      sampleCall('bash', {}, failed),
    ],
    alone: 'Deleting file failed, Searching cancelled, Ran command',
  },
  { ruleId: 'mcp', done: [github, sampleCall('mcp_github_x'), sampleCall('mcp_linear_x')], alone: 'GitHub ×2, Linear' },
  {
    ruleId: 'search-tools',
    done: ['github', 'github-work', 'google-drive'].map((slug) =>
      sampleCall('search_tools', { capability_name: slug }),
    ),
    alone: 'GitHub ×2, Google',
    amongOthers: 'Searched GitHub tools ×2, Searched Google tools',
  },
  {
    ruleId: 'search-tools',
    done: [sampleCall('search_tools', { capability_name: 'github' }, { outcome: 'cancelled' })],
    alone: 'GitHub',
    amongOthers: 'Searching GitHub tools cancelled',
  },
  {
    ruleId: 'action-marker',
    done: [sampleCall('schedule'), sampleCall('schedule'), sampleCall('schedule', {}, failed), sampleCall('spawn_job')],
    alone: 'Set timer, Timer failed, Started job',
  },
])('in one line, $ruleId reads "$alone"', ({ ruleId, done, alone, amongOthers = alone }) => {
  // Maps two servers to one service, so that their calls are counted together as 'GitHub ×2'.
  const toConnector = (slug: string) => (slug === 'github-work' ? 'github' : slug);
  expect(summaryFor({ ruleId }, done, toConnector, true)).toBe(alone);
  // Only 'search-tools' words its phrases differently beside other groups, so elsewhere
  // `amongOthers` falls back to `alone`.
  expect(summaryFor({ ruleId }, done, toConnector, false)).toBe(amongOthers);
});
