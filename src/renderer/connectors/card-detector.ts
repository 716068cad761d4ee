import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { callToolName } from '../tools/connector-calls';

type Predicate = (call: ToolCallInfo) => boolean;

/**
 * Returns a function that tells whether a call gets a card. That is a claimed call that runs, has failed, or has an
 * answer that the card can show. `claims` has the full names of the tools, or decides itself.
 */
export function makeCardDetector(
  claims: string | ReadonlySet<string> | Predicate,
  parse: (call: ToolCallInfo) => unknown,
  extraClaim?: Predicate,
): Predicate {
  const isClaimed = typeof claims === 'function' ? claims : claimsByName(claims);
  return (call) =>
    isClaimed(call) &&
    (isToolRunning(call) || isToolError(call) || parse(call) !== null || (extraClaim?.(call) ?? false));
}

function claimsByName(names: string | ReadonlySet<string>): Predicate {
  const known = typeof names === 'string' ? new Set([names]) : names;
  return (call) => known.has(callToolName(call) ?? '');
}
