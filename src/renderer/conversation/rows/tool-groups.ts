import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { areSame } from '@vorn/client-core/store/are-same';
import { isGitHubGetPRCall, isGitHubListPRsCall } from '../../connectors/github/github-answers';
import { isLinearIssueCardCall, isLinearListIssuesCall } from '../../connectors/linear/linear-answers';
import { isSlackMessagesCall, isSlackSearchCall, isSlackUserProfileCall } from '../../connectors/slack/slack-answers';
import {
  isXPostCall,
  isXTweetCardCall,
  isXTweetListCall,
  isXUserListCall,
  isXUserProfileCall,
} from '../../connectors/x/x-answers';
import { isActionMarkerCall } from '../../tools/action-markers';
import { parseMcpCall, parseSearchTools } from '../../tools/connector-calls';
import { describe, describeCall, isTerminalCall } from '../../tools/describe-tool';
import { isWebFetchCall, isWebSearchCall } from '../../tools/web-calls';

// Successive tool calls of one kind in a message form a group, which is drawn as one line or card.

export interface GroupOptions {
  /** Terminal calls show as lines instead of cards. */
  compactTerminal: boolean;
}

export const DEFAULT_GROUP_OPTS: GroupOptions = { compactTerminal: false };

/** In the mode "passthrough" each call is a group of its own. In the others, successive calls share one. */
export type GroupMode = 'run' | 'bucket' | 'passthrough';

export interface GroupRule {
  id: string;
  mode: GroupMode;
  match(call: ToolCallInfo, options: GroupOptions): boolean;
}

export interface ToolGroup {
  ruleId: string;
  mode: GroupMode;
  /** The first call's `toolUseId`, which stays while calls are appended. */
  key: string;
  tcs: readonly ToolCallInfo[];
}

/** The first rule that matches a call takes it. The last one takes every call. */
export const GROUP_RULES: readonly GroupRule[] = [
  { id: 'web-fetch', mode: 'run', match: isWebFetchCall },
  { id: 'search-tools', mode: 'bucket', match: (call) => parseSearchTools(call) !== null },
  { id: 'linear-list', mode: 'run', match: isLinearListIssuesCall },
  { id: 'linear-get', mode: 'passthrough', match: isLinearIssueCardCall },
  { id: 'github-prs', mode: 'run', match: isGitHubListPRsCall },
  { id: 'github-pr', mode: 'passthrough', match: isGitHubGetPRCall },
  { id: 'x-get', mode: 'passthrough', match: isXTweetCardCall },
  { id: 'x-profile', mode: 'passthrough', match: isXUserProfileCall },
  { id: 'x-post', mode: 'passthrough', match: isXPostCall },
  { id: 'x-list', mode: 'run', match: isXTweetListCall },
  { id: 'x-users', mode: 'run', match: isXUserListCall },
  { id: 'slack-profile', mode: 'passthrough', match: isSlackUserProfileCall },
  { id: 'slack-search', mode: 'passthrough', match: isSlackSearchCall },
  { id: 'slack-messages', mode: 'passthrough', match: isSlackMessagesCall },
  { id: 'search', mode: 'run', match: isWebSearchCall },
  { id: 'mcp', mode: 'bucket', match: (call) => parseMcpCall(call) !== null },
  // Stands before the rules by descriptor: the start of a job is no card.
  { id: 'action-marker', mode: 'bucket', match: isActionMarkerCall },
  // Stands before the minor tools, which have the same names.
  { id: 'memory', mode: 'bucket', match: (call) => describeCall(call).tier === 'memory' },
  {
    id: 'minor',
    mode: 'bucket',
    match: (call, { compactTerminal }) =>
      describe(call.name).tier === 'minor' || (compactTerminal && isTerminalCall(call)),
  },
  { id: 'important', mode: 'passthrough', match: () => true },
];

/** Groups of these kinds share one line when they follow each other. */
export const MERGEABLE_RULE_IDS: ReadonlySet<string> = new Set(['minor', 'mcp', 'search-tools', 'action-marker']);

export function ruleFor(call: ToolCallInfo, rules: readonly GroupRule[], options: GroupOptions): GroupRule {
  const rule = rules.find(({ match }) => match(call, options));
  if (!rule) throw new Error(`No rule groups the tool "${call.name}".`);
  return rule;
}

export function groupToolCalls(
  calls: readonly ToolCallInfo[],
  options = DEFAULT_GROUP_OPTS,
  rules = GROUP_RULES,
): ToolGroup[] {
  const groups: (ToolGroup & { tcs: ToolCallInfo[] })[] = [];
  for (const call of calls) {
    const { id: ruleId, mode } = ruleFor(call, rules, options);
    const last = groups.at(-1);
    if (last?.ruleId === ruleId && mode !== 'passthrough') last.tcs.push(call);
    else groups.push({ ruleId, mode, key: call.toolUseId, tcs: [call] });
  }
  return groups;
}

/** Returns `next`, with each unchanged group as the same object as before, or `previous` if nothing has changed. */
export function reconcileGroups(previous: readonly ToolGroup[], next: readonly ToolGroup[]): readonly ToolGroup[] {
  const known = new Map(previous.map((group) => [group.key, group]));
  const groups = next.map((group) => {
    const before = known.get(group.key);
    return before && isSameGroup(before, group) ? before : group;
  });
  return areSame(previous, groups) ? previous : groups;
}

function isSameGroup(a: ToolGroup, b: ToolGroup) {
  return a.ruleId === b.ruleId && a.mode === b.mode && areSame(a.tcs, b.tcs);
}
