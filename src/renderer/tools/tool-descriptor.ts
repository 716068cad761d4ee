import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

/** How a tool call is named in the transcript, and how much room it gets. */
export type ToolDescriptor = ImportantToolDescriptor | MinorToolDescriptor | MemoryToolDescriptor;

interface NamedToolDescriptor {
  displayName: string;
  /** What the agent is doing, or has done. */
  category(inProgress: boolean): string;
  /** What the call is about, like a path or a pattern. */
  detail(call: ToolCallInfo): string | null;
}

/** A call that takes one line. */
export interface MinorToolDescriptor extends NamedToolDescriptor {
  tier: 'minor';
}

/** A call with a card of its own. */
export interface ImportantToolDescriptor extends NamedToolDescriptor {
  tier: 'important';
  /** Whether the card has anything under its header. */
  hasContent(call: ToolCallInfo): boolean;
  headerText(call: ToolCallInfo): string;
  headerStat?(call: ToolCallInfo): LineStat | null;
}

export interface LineStat {
  additions: number;
  /** Null when the call only writes. */
  deletions: number | null;
}

export type MemoryOp = 'save' | 'recall' | 'forget' | 'list';

/** A call that reads or changes the agent's notes. */
export interface MemoryToolDescriptor {
  tier: 'memory';
  memoryOp: MemoryOp;
  category(inProgress: boolean): string;
}
