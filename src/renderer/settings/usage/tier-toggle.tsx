import type { UsageTier } from '@vorn/gateway-api/usage';

const TIERS: readonly UsageTier[] = ['standard', 'premium'];
const TIER_LABELS: Record<UsageTier, string> = { standard: 'Standard', premium: 'Premium' };

interface TierToggleProps {
  tier: UsageTier;
  onSelect(tier: UsageTier): void;
}

export const TierToggle = ({ tier, onSelect }: TierToggleProps) => (
  <fieldset aria-label="Tier" className="border-line rounded-large h-button text-normal flex gap-0.5 border p-0.5">
    {TIERS.map((each) => (
      <button
        key={each}
        type="button"
        aria-pressed={each === tier}
        onClick={() => onSelect(each)}
        className={`rounded-medium duration-hover px-2 transition-colors ${each === tier ? 'bg-surface-active text-highlight' : 'text-muted hover:text-highlight'}`}
      >
        {TIER_LABELS[each]}
      </button>
    ))}
  </fieldset>
);
