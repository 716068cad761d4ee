import type { ModelOption } from '@vorn/gateway-api/models';
import { CircleAlert, Sparkles, Zap } from 'lucide-react';
import { ModelBrandIcon } from '../../brands/model-brand-icon';
import { brandDisplayName, brandForModelId } from '../../brands/model-brands';

interface ModelDetailContentProps {
  model: ModelOption;
  /** Why the model can't be chosen. */
  disabledReason?: string;
  disabledSeverity?: 'warning' | 'error';
}

/** Who makes a model, and what it costs. */
export function ModelDetailContent({ model, disabledReason, disabledSeverity = 'warning' }: ModelDetailContentProps) {
  const brand = brandForModelId(model.modelId);
  const isPremium = model.tier === 'premium';
  const TierIcon = isPremium ? Sparkles : Zap;
  return (
    <div className="text-small text-muted flex flex-col">
      <p className="text-normal text-highlight flex items-center gap-2 font-medium">
        <ModelBrandIcon brand={brand} size={15} className="shrink-0" />
        <span className="truncate">{model.name}</span>
      </p>
      <p className="text-faint pb-2.5 font-mono">{model.modelId}</p>
      <p className="flex items-center gap-1 pb-1.5">
        <span className="mr-auto">{brandDisplayName(brand)}</span>
        <TierIcon size={11} className="text-dim" />
        {isPremium ? 'Premium' : 'Standard'}
      </p>
      {model.funding === 'quota' && <Fact label="Usage">Uses plan quota</Fact>}
      <Fact label="Input">{formatPricePerMillion(model.pricePerMInputTokens)}</Fact>
      <Fact label="Output">{formatPricePerMillion(model.pricePerMOutputTokens)}</Fact>
      {disabledReason && (
        <p className={`flex gap-1.5 pt-2.5 ${disabledSeverity === 'error' ? 'text-error-ink' : 'text-warning-ink'}`}>
          <CircleAlert size={12} className="mt-0.5 shrink-0" />
          {disabledReason}
        </p>
      )}
    </div>
  );
}

const Fact = ({ label, children }: { label: string; children: string }) => (
  <p className="flex justify-between">
    <span className="text-faint">{label}</span>
    <span className="tabular-nums">{children}</span>
  </p>
);

export function formatPricePerMillion(price: string | undefined): string {
  if (price === undefined) return '—';
  const dollars = Number(price);
  // Rounded up a little, since 1.005 is slightly less as a binary number.
  const shown = Number.isFinite(dollars) ? Math.round(dollars * 100 * (1 + Number.EPSILON)) / 100 : price;
  return `$${shown}/million tok`;
}
