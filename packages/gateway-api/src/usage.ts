import { query } from './api-path';
import type { HttpPort } from './http-port';
import { nullable } from './wire';
import { z } from './z';

/** How much of a tier's limit was used, in percent. */
const TierUsageSchema = z.object({ usage_pct: z.number() }).transform((wire) => ({ usagePct: wire.usage_pct }));

export const UsageQuotaSchema = z
  .object({
    period_start: z.string(),
    period_end: z.string(),
    premium: TierUsageSchema,
    standard: TierUsageSchema,
    promo: nullable(z.object({ plan: z.string(), expires_at: z.string() })),
  })
  .transform((wire) => ({
    periodStart: wire.period_start,
    periodEnd: wire.period_end,
    premium: wire.premium,
    standard: wire.standard,
    /** The plan that the account has for a limited time. */
    promo: wire.promo && { plan: wire.promo.plan, expiresAt: wire.promo.expires_at },
  }));
export type UsageQuota = z.infer<typeof UsageQuotaSchema>;

const UsagePointSchema = z
  .object({ period_start: z.string(), usage_pct: z.number() })
  .transform((wire) => ({ periodStart: wire.period_start, usagePct: wire.usage_pct }));
export type UsagePoint = z.infer<typeof UsagePointSchema>;

export const UsageGraphSchema = z.object({ points: z.array(UsagePointSchema) }).transform(({ points }) => points);

/** What one model has used. The shares are of the tier's limit, in percent, and can exceed 100. */
const ModelUsageSchema = z
  .object({
    model_id: z.string(),
    input_tokens: z.number(),
    output_tokens: z.number(),
    cache_read_tokens: z.number(),
    cache_write_tokens: z.number(),
    input_pct: z.number().default(0),
    output_pct: z.number().default(0),
    cache_read_pct: z.number().default(0),
    cache_write_pct: z.number().default(0),
  })
  .transform((wire) => ({
    modelId: wire.model_id,
    inputTokens: wire.input_tokens,
    outputTokens: wire.output_tokens,
    cacheReadTokens: wire.cache_read_tokens,
    cacheWriteTokens: wire.cache_write_tokens,
    inputPct: wire.input_pct,
    outputPct: wire.output_pct,
    cacheReadPct: wire.cache_read_pct,
    cacheWritePct: wire.cache_write_pct,
  }));

export const UsageBreakdownSchema = z.object({ models: z.array(ModelUsageSchema) }).transform(({ models }) => models);

export type UsageTier = 'standard' | 'premium';

/** Returns the tiers that the plan has used up until its next period. */
export function usedUpTiers(quota: Pick<UsageQuota, UsageTier>): UsageTier[] {
  return (['standard', 'premium'] as const).filter((tier) => quota[tier].usagePct >= 100);
}

interface UsageRange {
  start: Date;
  end: Date;
  /** Both tiers when absent. */
  tier?: UsageTier;
}

/** How long each point of a graph lasts. */
export type UsageGranularity = 'day' | 'hour' | '15min' | 'minute';

interface UsageGraphQuery extends UsageRange {
  granularity: UsageGranularity;
  /** The time zone in which days begin and end. */
  timezone: string;
}

async function quota(http: HttpPort): Promise<UsageQuota> {
  return UsageQuotaSchema.parse(await http.json('GET', '/api/usage'));
}

async function graph(http: HttpPort, parameters: UsageGraphQuery, signal?: AbortSignal): Promise<UsagePoint[]> {
  const { granularity, start, end, timezone, tier } = parameters;
  const search = query({ granularity, start: start.toISOString(), end: end.toISOString(), timezone, tier });
  return UsageGraphSchema.parse(await http.json('GET', `/api/usage/graph${search}`, undefined, { signal }));
}

async function breakdown(http: HttpPort, { start, end, tier }: UsageRange, signal?: AbortSignal) {
  const search = query({ start: start.toISOString(), end: end.toISOString(), tier });
  return UsageBreakdownSchema.parse(await http.json('GET', `/api/usage/breakdown${search}`, undefined, { signal }));
}

export const usage = Object.freeze({ breakdown, graph, quota });
