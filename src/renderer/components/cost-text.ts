import { sumTokens, type ThreadCostEntry } from '@vorn/client-core/account/costs-slice';

/** Writes an amount of dollars. Smaller amounts have more decimals. */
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

/** Describes in one line how the cost of a response came about. */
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

const distinct = (texts: readonly string[]) => [...new Set(texts)];
