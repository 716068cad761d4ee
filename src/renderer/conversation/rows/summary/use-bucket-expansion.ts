import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isPromotedBashCall } from '@vorn/client-core/feed/tool-call-state';
import { useState } from 'react';
import { isFailure, isTerminalCall } from '../../../tools/describe-tool';

/**
 * Returns whether a fold is open, and what sets that. A command that fails opens the fold, and opens it again when its
 * row moves into it. Only the user closes it. A command in the background whose job is only found later may have failed
 * long ago. It opens nothing then, since people are reading already.
 */
export function useBucketExpansion(calls: readonly ToolCallInfo[], folded: readonly ToolCallInfo[]) {
  const marksOf = (isMeant: (call: ToolCallInfo) => boolean) => [
    ...calls.filter(isMeant).map(({ toolUseId }) => toolUseId),
    ...folded.filter(isMeant).map(({ toolUseId }) => `${toolUseId}:folded`),
  ];
  const failed = marksOf((call) => isTerminalCall(call) && isFailure(call));
  const marks = [...failed, ...marksOf(isPromotedBashCall)].join(' ');
  const [state, setState] = useState({ isOpen: failed.length > 0, marks });
  if (marks !== state.marks) {
    const known = state.marks.split(' ');
    setState({ isOpen: state.isOpen || failed.some((mark) => !known.includes(mark)), marks });
  }
  return [state.isOpen, (isOpen: boolean) => setState((current) => ({ ...current, isOpen }))] as const;
}
