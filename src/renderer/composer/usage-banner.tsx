import { useStore } from '../store/app-store';
import { deriveQuotaGate } from '../store/composer/quota-gate';
import { useVornStore } from '../store/session/session-scope';

/** Says that the plan is used up, so that no message can leave, whatever its model. */
export function UsageBanner() {
  const isUsedUp = useVornStore(({ usageQuota, bypassQuota }) => deriveQuotaGate(usageQuota, bypassQuota).bothBlocked);
  if (!isUsedUp) return null;
  return (
    <p className="text-normal text-muted shrink-0 px-2 pb-2">
      You have exhausted your plan's{' '}
      <button
        type="button"
        onClick={() => useStore.getState().openPage({ type: 'settings', tab: 'plan' })}
        className="text-highlight decoration-line-strong underline underline-offset-3"
      >
        usage
      </button>{' '}
      limits.
    </p>
  );
}
