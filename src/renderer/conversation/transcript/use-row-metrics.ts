import type { ThreadCostEntry } from '@vorn/client-core/account/costs-slice';
import type { ResponseFeedback } from '@vorn/client-core/account/feedback-slice';
import { useCallback, useMemo } from 'react';
import { useRequest } from '../../store/gateway/reachability';
import { useSessionStore } from '../../store/session/session-scope';
import { useFeatureFlag } from '../../store/session/use-feature-flag';

/** The feedback on a response, and its costs. */
export interface RowMetrics {
  feedback: ResponseFeedback | undefined;
  /** The costs of all requests to models that the row stands for. */
  costs: readonly ThreadCostEntry[];
}

/** Returns whether feedback and debug information show beside the rows, and loads what does. */
export function useThreadGutters(threadId: string) {
  const session = useSessionStore();
  const hasFeedback = useFeatureFlag('response_feedback');
  const hasDebugInfo = useFeatureFlag('debug_info');
  const loadFeedback = useCallback(() => {
    if (hasFeedback) void session.getState().hydrateThreadFeedback(threadId);
  }, [session, threadId, hasFeedback]);
  const loadCosts = useCallback(() => {
    if (hasDebugInfo) void session.getState().hydrateThreadCosts(threadId);
  }, [session, threadId, hasDebugInfo]);
  useRequest(loadFeedback);
  useRequest(loadCosts);
  return useMemo(() => ({ hasFeedback, hasDebugInfo }), [hasFeedback, hasDebugInfo]);
}
