import type { ThreadCostEntry } from '@vorn/client-core/account/costs-slice';
import type { ResponseFeedback } from '@vorn/client-core/account/feedback-slice';
import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { areSame } from '@vorn/client-core/store/are-same';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { useCallback, useMemo, useState } from 'react';
import { useRequest } from '../../store/gateway/reachability';
import { useSessionStore, useVornStoreWhile } from '../../store/session/session-scope';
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

type Sources = readonly ChatMessage[];

/** Returns the metrics of each row. There is one subscription for all rows, and none while nothing shows them. */
export function useRowMetrics(threadId: string, rows: readonly Sources[]): readonly RowMetrics[] {
  const { hasFeedback, hasDebugInfo } = useGutters();
  const isShown = (hasFeedback || hasDebugInfo) && rows.some(([first]) => first?.kind.type !== 'user');
  const [select] = useState(createMetricsSelector);
  return useVornStoreWhile(isShown, (state) => select(state, threadId, rows)) ?? NO_METRICS;
}

const NO_METRICS: readonly RowMetrics[] = [];

/** Makes a selector that returns the same records until their content changes, even while the text of a row grows. */
function createMetricsSelector() {
  let latestInput: { feedbackByEvent?: unknown; thread?: unknown; rows?: unknown } = {};
  let latest: readonly RowMetrics[] = NO_METRICS;
  return ({ feedbackByEvent, costsByThread }: VornState, threadId: string, rows: readonly Sources[]) => {
    const thread = costsByThread.get(threadId);
    const { feedbackByEvent: feedback, thread: costs, rows: before } = latestInput;
    if (feedbackByEvent === feedback && thread === costs && rows === before) return latest;
    latestInput = { feedbackByEvent, thread, rows };
    const next = rows.map((sources, index) => {
      const feedback = feedbackByEvent.get(sources[0]?.id ?? '');
      const costs = sources.flatMap(({ apiMessageId }) => (apiMessageId && thread?.get(apiMessageId)) || []);
      const before = latest[index];
      return before && before.feedback === feedback && areSame(before.costs, costs) ? before : { feedback, costs };
    });
    if (!areSame(latest, next)) latest = next;
    return latest;
  };
}
