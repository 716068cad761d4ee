import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { MergePolicy } from '@vorn/client-core/transcript/row-keys';
import { isActionMarkerCall } from './action-markers';
import { describeCall, isTerminalCall } from './describe-tool';

function opensOwnRow(call: ToolCallInfo, compactTerminal: boolean): boolean {
  if ((compactTerminal && isTerminalCall(call)) || isActionMarkerCall(call)) return false;
  return describeCall(call).tier === 'important';
}

const CARD_MERGE_POLICY: MergePolicy = { tag: 'cards', breaksMerge: (call) => opensOwnRow(call, false) };
const COMPACT_TERMINAL_MERGE_POLICY: MergePolicy = {
  tag: 'cards-compact-terminal',
  breaksMerge: (call) => opensOwnRow(call, true),
};

/**
 * Returns which calls get a row of their own, and so end a run of calls that share one: those with a card. Terminals
 * can be lines instead of cards.
 */
export const cardMergePolicy = (compactTerminal: boolean) =>
  compactTerminal ? COMPACT_TERMINAL_MERGE_POLICY : CARD_MERGE_POLICY;
