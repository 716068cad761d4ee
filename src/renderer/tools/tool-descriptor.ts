import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

/** How a tool call is named in the transcript, and how much room it gets. */
export type ToolDescriptor = MinorToolDescriptor | MemoryToolDescriptor;

/** A call that takes one line. */
export interface MinorToolDescriptor {
  tier: 'minor';
  displayName: string;
  /** What the agent is doing, or has done. */
  category(inProgress: boolean): string;
  /** On what: a path, a pattern. */
  detail(call: ToolCallInfo): string | null;
}

export type MemoryOp = 'save' | 'recall' | 'forget' | 'list';

/** A look at the agent's notes, or a change in them. */
export interface MemoryToolDescriptor {
  tier: 'memory';
  memoryOp: MemoryOp;
  category(inProgress: boolean): string;
}
