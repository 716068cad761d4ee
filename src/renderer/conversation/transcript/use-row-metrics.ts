import type { ThreadCostEntry } from '@vorn/client-core/account/costs-slice';
import type { ResponseFeedback } from '@vorn/client-core/account/feedback-slice';
import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { areSame } from '@vorn/client-core/store/are-same';
import { useCallback, useMemo, useRef } from 'react';
import { useRequest } from '../../store/gateway/reachability';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useFeatureFlag } from '../../store/session/use-feature-flag';
import { useGutters } from '../rows/gutters';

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

/** The feedback on the answers of a thread, and what they cost, as far as that shows. */
export type ThreadMetrics = ReturnType<typeof useThreadMetrics>;

/** Called once for all rows, since each subscription is called at every change of the store. */
export function useThreadMetrics(threadId: string) {
  const { hasDebugInfo } = useGutters();
  const feedback = useVornStore((state) => state.feedbackByEvent);
  const costs = useVornStore((state) => (hasDebugInfo ? state.costsByThread.get(threadId) : undefined));
  return useMemo(() => ({ feedback, costs }), [feedback, costs]);
}

/** Returns the same records until their content changes, even while the text of a row grows. */
export function useRowMetrics({ feedback, costs }: ThreadMetrics, rows: readonly (readonly ChatMessage[])[]) {
  const latest = useRef<readonly RowMetrics[]>([]);
  latest.current = rows.map((sources, index) => {
    const next = {
      feedback: feedback.get(sources[0]?.id ?? ''),
      costs: sources.flatMap(({ apiMessageId }) => (apiMessageId && costs?.get(apiMessageId)) || []),
    };
    const before = latest.current[index];
    return before && before.feedback === next.feedback && areSame(before.costs, next.costs) ? before : next;
  });
  return latest.current;
}
