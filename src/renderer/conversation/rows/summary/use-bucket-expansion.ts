import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useState } from 'react';
import { isFailure, isTerminalCall } from '../../../tools/describe-tool';

/**
 * Returns whether a fold is open, and what sets that. A command that fails opens the fold, and opens it again when its
 * row moves into it. Only the user closes it.
 */
export function useBucketExpansion(calls: readonly ToolCallInfo[], folded: readonly ToolCallInfo[]) {
  const marks = [...failedIn(calls), ...failedIn(folded).map((id) => `${id}:folded`)].join(' ');
  const [state, setState] = useState({ isOpen: marks !== '', marks });
  if (marks !== state.marks) {
    const known = state.marks.split(' ');
    const hasNew = marks !== '' && marks.split(' ').some((mark) => !known.includes(mark));
    setState({ isOpen: state.isOpen || hasNew, marks });
  }
  return [state.isOpen, (isOpen: boolean) => setState((current) => ({ ...current, isOpen }))] as const;
}

const failedIn = (calls: readonly ToolCallInfo[]) =>
  calls.filter((call) => isTerminalCall(call) && isFailure(call)).map(({ toolUseId }) => toolUseId);
