import { CreditCard, Sparkles, Zap } from 'lucide-react';
import { useEffect } from 'react';
import { Meter } from '../../components/ui/controls/meter';
import { ActionButton } from '../../components/ui/page/action-button';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { openManageBilling } from '../open-manage-billing';
import { SectionHeader, SettingsBlock, SettingsRow } from '../rows';
import { UsageGraphCard } from './usage-graph-card';

export function PlanUsageContent() {
  const session = useSessionStore();
  const plan = useVornStore((state) => state.user?.plan);
  const hasBillingAccount = useVornStore((state) => state.user?.hasBillingAccount ?? false);
  const quota = useVornStore((state) => state.usageQuota);
  useEffect(() => void session.getState().fetchUsage(), [session]);
  return (
    <>
      <SectionHeader title="Plan" isFirst />
      <SettingsBlock>
        <SettingsRow
          label={plan ? `${plan.charAt(0).toUpperCase()}${plan.slice(1)} Plan` : '-'}
          description={
            hasBillingAccount
              ? 'Manage your subscription, payment method, and invoices'
              : 'Vorn is free to use within the monthly usage limits'
          }
        >
          {hasBillingAccount && (
            <ActionButton
              icon={CreditCard}
              iconPosition="start"
              minWidth="auto"
              label="Manage"
              onClick={openManageBilling}
            />
          )}
        </SettingsRow>
      </SettingsBlock>
      <SectionHeader title="Usage" />
      <UsageGraphCard />
      <SectionHeader title="Limits" />
      <SettingsBlock>
        <div className="grid grid-cols-2 gap-8 py-4">
          <Meter icon={Zap} label="Standard" percent={quota?.standard.usagePct} />
          <Meter icon={Sparkles} label="Premium" percent={quota?.premium.usagePct} />
        </div>
        <SettingsRow label="Resets" description="Usage counters return to zero on this date">
          <span className="text-medium text-primary tabular-nums">{quota ? dateOf(quota.periodEnd) : '-'}</span>
        </SettingsRow>
      </SettingsBlock>
    </>
  );
}

const dateOf = (iso: string) =>
  new Date(iso).toLocaleDateString('en-US', { month: 'long', day: 'numeric', year: 'numeric' });
