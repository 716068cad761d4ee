import type { VornState } from '@vorn/client-core/store/vorn-store';
import type { ModelOption } from '@vorn/gateway-api/models';
import { type UsageQuota, usedUpTiers } from '@vorn/gateway-api/usage';
import { vornStore } from '../session/running-session';

/** Which tiers of models the plan has used up until its next period. */
export interface QuotaGate {
  standardBlocked: boolean;
  premiumBlocked: boolean;
  bothBlocked: boolean;
}

export const NOT_BLOCKED: QuotaGate = Object.freeze({
  standardBlocked: false,
  premiumBlocked: false,
  bothBlocked: false,
});

/** Nothing is blocked while the quota isn't known. */
export function deriveQuotaGate(usageQuota: UsageQuota | null, bypassQuota: boolean): QuotaGate {
  if (!usageQuota || bypassQuota) return NOT_BLOCKED;
  const usedUp = usedUpTiers(usageQuota);
  const [standardBlocked, premiumBlocked] = [usedUp.includes('standard'), usedUp.includes('premium')];
  return { standardBlocked, premiumBlocked, bothBlocked: standardBlocked && premiumBlocked };
}

/** How long to wait for the current usage. The message is not on the screen meanwhile. */
const LONGEST_READ_MS = 5000;

interface Refusal {
  title: string;
  description: string;
}

/**
 * Returns why a message to the model can't be sent, or null if it can. Null for the model means that the service
 * chooses one, for which either tier will do.
 */
export async function refusedByQuota(modelId: string | null): Promise<Refusal | null> {
  const { getState } = vornStore();
  if (!refusalIn(getState(), modelId)) return null;
  // Usage is only read now and then, and a new period may have begun since.
  await Promise.race([getState().fetchUsage(), new Promise((passed) => setTimeout(passed, LONGEST_READ_MS))]);
  return refusalIn(getState(), modelId);
}

function refusalIn({ usageQuota, bypassQuota, availableModels }: VornState, modelId: string | null): Refusal | null {
  const tier = availableModels.find((model) => model.modelId === modelId)?.tier;
  return usedUpNotice(deriveQuotaGate(usageQuota, bypassQuota), tier);
}

/** Says what the plan has used up, or returns null if it has usage left for the tier. Without one, either will do. */
export function usedUpNotice(gate: QuotaGate, tier: ModelOption['tier'] | undefined): Refusal | null {
  if (gate.bothBlocked) {
    return { title: 'Plan usage exhausted', description: 'Both standard and premium are at the limit.' };
  }
  if (tier === 'standard' && gate.standardBlocked) {
    return { title: 'Standard usage exhausted', description: 'Switch to a premium model to continue.' };
  }
  if (tier === 'premium' && gate.premiumBlocked) {
    return { title: 'Premium usage exhausted', description: 'Switch to a standard model to continue.' };
  }
  return null;
}
