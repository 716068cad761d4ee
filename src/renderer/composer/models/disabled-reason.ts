import type { ModelOption } from '@vorn/gateway-api/models';
import { type QuotaGate, usedUpNotice } from '../../store/composer/quota-gate';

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
  const usedUp = usedUpNotice(gate, model.tier);
  if (usedUp) return `${usedUp.title}. ${usedUp.description}`;
  return model.funding === 'none' ? 'No usage available for this model.' : undefined;
}
