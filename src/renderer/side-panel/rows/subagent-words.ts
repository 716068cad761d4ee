/*
 * Puts the state of a subagent into words, with no hooks or stores. `activityFor` finds the newest
 * telling message of a running one and shortens it, or describes the call it waits for.
 * `finishedStatus` and `outcomeInTab` word the ending, each from its own table, since the card and
 * the tab differ.
 */
import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { compareMessages } from '@vorn/client-core/transcript/row-keys';
import { cutShort } from '@vorn/gateway-api/cut-short';
import { basename } from '@vorn/gateway-api/paths';
import type { VThread } from '@vorn/gateway-api/thread';
import { inOneLine } from '../../components/ui/revealed-text';
import { firstText } from '../../tools/first-text';
import { compactDuration } from './compact-duration';

/**
 * Looked up by tool name in `callInWords`. A tool that isn't here is shown as 'Working', followed
 * by its subject if it has one.
 */
const GERUNDS = new Map([
  ['read_file', 'Reading'],
  ['list_files', 'Exploring'],
  ['glob', 'Exploring'],
  ['grep', 'Searching'],
  ['bash', 'Running'],
  ['edit_file', 'Editing'],
  ['write_file', 'Writing'],
  ['web_search', 'Searching'],
  ['web_fetch', 'Reading'],
  ['message_agent', 'Reporting'],
  ['submit_result', 'Finishing up'],
]);

/** Returns what a running subagent does now, in one line: what it said last, or the call that it waits for. */
export function activityFor(messages: MessageMap | undefined): string {
  // Not the same as an empty map, which gives 'Thinking'.
  if (!messages) return STARTING;
  let latest: ChatMessage | null = null;
  for (const message of messages.values()) {
    const { kind, content } = message;
    // A user's message or an error never becomes the activity, even if it is the newest.
    const tells = kind.type === 'tool' || (kind.type === 'agent' && content.trim() !== '');
    // Replaced only by a message that sorts strictly later; of two equals the first stays.
    if (tells && (!latest || compareMessages(message, latest) > 0)) latest = message;
  }
  if (latest?.kind.type !== 'tool') return latest ? firstLine(latest.content, 72) : 'Thinking';
  const { agentMessage, toolCalls } = latest.kind;
  if (agentMessage?.trim()) return firstLine(agentMessage, 72);
  // Any status but 'completed' counts as unfinished.
  const call = toolCalls.find(({ status }) => status !== 'completed');
  return call ? callInWords(call) : 'Thinking';
}

function callInWords({ name, args }: ToolCallInfo) {
  // `lastName` returns null and not '' for a missing path, so that `??` goes on to the other
  // arguments.
  const subject = lastName(args.path) ?? inOneLine(firstText(args.command, args.query, args.pattern) ?? '', 40);
  return [GERUNDS.get(name) ?? 'Working', subject].filter(Boolean).join(' ');
}

/** Returns the last name in a path. */
function lastName(path: unknown) {
  if (typeof path !== 'string' || path === '') return null;
  return basename(path) || path;
}

function firstLine(text: string, cap: number) {
  // '\n\nCounting  \r\nfrom the bow' becomes 'Counting'.
  return cutShort(text.trimStart().split('\n', 1)[0]?.trimEnd() ?? '', cap);
}

/** Stands for what a subagent does before its first word. */
export const STARTING = 'Starting up';

const OUTCOMES: Partial<Record<VThread['status'], string>> = {
  failed: 'Failed',
  cancelled: 'Stopped',
  suspended: 'Waiting',
};

/** Returns how a subagent ended, and how long it took. */
export function finishedStatus({ status, createdAt, completedAt }: VThread): string {
  const outcome = OUTCOMES[status] ?? 'Completed';
  // An absent time is parsed as '', giving NaN; then no duration is added.
  const ms = Date.parse(completedAt ?? '') - Date.parse(createdAt ?? '');
  return ms > 0 ? `${outcome} in ${compactDuration(ms)}` : outcome;
}

/**
 * Unlike on the card, 'completed' must be listed, because a status without an entry shows as a
 * dash and not as done. That goes for running and suspended subagents, and for an undefined
 * status.
 */
const OUTCOMES_IN_TAB: Partial<Record<VThread['status'], string>> = {
  failed: 'Failed',
  cancelled: 'Stopped by user',
  completed: 'Completed',
};

/** Returns how a subagent ended, for its own tab. */
export const outcomeInTab = (status: VThread['status'] | undefined) => (status && OUTCOMES_IN_TAB[status]) ?? '—';
