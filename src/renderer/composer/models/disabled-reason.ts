import type { ModelOption } from '@vorn/gateway-api/models';
import type { QuotaGate } from '../../store/composer/quota-gate';

interface Plan {
  gate: QuotaGate;
  /** The plan chooses the model by itself, except for models that credits pay for. */
  isLocked: boolean;
  allowCreditPicks: boolean;
}

/** Returns why a model can't be chosen, or undefined if it can. */
export function disabledReason(model: ModelOption, { gate, isLocked, allowCreditPicks }: Plan): string | undefined {
  if (isLocked && !allowCreditPicks) return 'Model selection requires Pro or Max.';
  if (isLocked && !model.pinnable) return 'This model is available on Pro and Max, or with credits.';
  if (model.funding === 'quota') return;
  return (
    usedUpReason(model.tier, gate) ?? (model.funding === 'none' ? 'No usage available for this model.' : undefined)
  );
}

function usedUpReason(tier: ModelOption['tier'], gate: QuotaGate): string | undefined {
  if (gate.bothBlocked) return 'Plan usage exhausted. Both standard and premium are at the limit.';
  if (tier === 'premium' && gate.premiumBlocked) {
    return 'Premium usage exhausted. Switch to a standard model to continue.';
  }
  if (tier === 'standard' && gate.standardBlocked) {
    return 'Standard usage exhausted. Switch to a premium model to continue.';
  }
}
