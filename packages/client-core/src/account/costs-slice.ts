import { type ThreadCostItem, threads } from '@vorn/gateway-api/threads';
import type { Slice } from '../store/vorn-store';

/** What one request to a model cost. */
export type ThreadCostEntry = Omit<ThreadCostItem, 'requestId' | 'apiMessageId' | 'createdAt'>;

/** By the model provider's id of the request, or by the gateway's id if it has none. */
type ThreadCosts = ReadonlyMap<string, ThreadCostEntry>;

export interface CostsSlice {
  /** What each thread's requests to models cost, those of its subagents included. */
  costsByThread: ReadonlyMap<string, ThreadCosts>;
  hydrateThreadCosts(threadId: string): Promise<void>;
  ingestThreadCost(threadId: string, apiMessageId: string, entry: ThreadCostEntry): void;
}

const NO_COSTS: ThreadCosts = new Map();

export const createCostsSlice: Slice<CostsSlice> =
  ({ ports }) =>
  (set) => {
    const add = (threadId: string, entries: Iterable<[string, ThreadCostEntry]>) =>
      set(({ costsByThread }) => {
        const costs = new Map([...(costsByThread.get(threadId) ?? NO_COSTS), ...entries]);
        return { costsByThread: new Map(costsByThread).set(threadId, costs) };
      });

    return {
      costsByThread: new Map(),

      async hydrateThreadCosts(threadId) {
        try {
          const items = await threads.fetchThreadCosts(ports.http, threadId);
          add(
            threadId,
            items.map(({ requestId, apiMessageId, createdAt, ...entry }) => [apiMessageId ?? requestId, entry]),
          );
        } catch (error) {
          ports.onHttpError('hydrateThreadCosts', error);
        }
      },

      ingestThreadCost: (threadId, apiMessageId, entry) => add(threadId, [[apiMessageId, entry]]),
    };
  };

function costDollars({ dollarCost }: ThreadCostEntry): number {
  const dollars = Number(dollarCost);
  return Number.isFinite(dollars) ? dollars : 0;
}

export function totalDollars(entries: readonly ThreadCostEntry[]): number {
  return entries.reduce((total, entry) => total + costDollars(entry), 0);
}

export function subagentCost(
  costsByThread: CostsSlice['costsByThread'],
  parentThreadId: string,
  subagentThreadId: string,
): number {
  let dollars = 0;
  for (const entry of (costsByThread.get(parentThreadId) ?? NO_COSTS).values()) {
    if (entry.threadId === subagentThreadId) dollars += costDollars(entry);
  }
  return dollars;
}

export function threadDebugMetrics(costsByThread: CostsSlice['costsByThread'], threadId: string) {
  const entries = [...(costsByThread.get(threadId) ?? NO_COSTS).values()];
  return {
    total: totalDollars(entries),
    calls: entries.length,
    compactions: entries.filter(({ category }) => category === 'compaction').length,
    ...sumTokens(entries),
    models: [...new Set(entries.map(({ modelId }) => modelId))],
  };
}

export function sumTokens(entries: readonly ThreadCostEntry[]) {
  const sum = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheWriteTokens: 0 };
  for (const entry of entries) {
    sum.inputTokens += entry.inputTokens;
    sum.outputTokens += entry.outputTokens;
    sum.cacheReadTokens += entry.cacheReadTokens;
    sum.cacheWriteTokens += entry.cacheWriteTokens;
  }
  return sum;
}
