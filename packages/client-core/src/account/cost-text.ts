import type { ThreadCostItem } from '@vorn/gateway-api/threads';

/** What one request to a model cost. */
export type ThreadCostEntry = Omit<ThreadCostItem, 'requestId' | 'apiMessageId' | 'createdAt'>;

export function costDollars(entry: Pick<ThreadCostEntry, 'dollarCost'> | undefined): number {
  const dollars = Number(entry?.dollarCost);
  return Number.isFinite(dollars) ? dollars : 0;
}

/** The smaller, the more decimals. */
export function formatCost(dollars: number): string {
  if (dollars === 0) return '$0';
  if (dollars >= 1) return `$${dollars.toFixed(2)}`;
  if (dollars >= 0.0001) return `$${dollars.toFixed(4)}`;
  return `$${Number(dollars.toPrecision(2))}`;
}

export function formatTokens(count: number): string {
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`;
  if (count >= 1000) return `${(count / 1000).toFixed(1)}k`;
  return String(count);
}

/** How the cost of a response came about, in one line. */
export function costBreakdown(entries: readonly ThreadCostEntry[]): string {
  if (entries.length === 0) return '';
  const { inputTokens, outputTokens, cacheReadTokens, cacheWriteTokens } = sumTokens(entries);
  return [
    ...(entries.length > 1 ? [`${entries.length} calls`] : []),
    distinct(entries.map(({ modelId }) => modelId)).join(' / '),
    distinct(entries.map(({ category }) => category)).join(' / '),
    `in ${inputTokens}`,
    `out ${outputTokens}`,
    `cache r ${cacheReadTokens} / w ${cacheWriteTokens}`,
  ].join(' · ');
}

export function distinct(texts: readonly string[]): string[] {
  return [...new Set(texts)];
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
