import { useEffect, useEffectEvent } from 'react';
import type { Toast } from './toasts-slice';

const TOAST_DURATION_MS = 5000;

/** Ends the toast when its time is up. The time begins anew when the toast is updated. */
export function useToastLifetime(toast: Toast, onEnd: () => void) {
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const lifetime = lifetimeOf(toast);
    if (lifetime === null) return;
    const timer = setTimeout(end, lifetime);
    return () => clearTimeout(timer);
  }, [toast]);
}

/** Returns how long the toast stays, or null if it stays until the user has dealt with it. */
function lifetimeOf({ sticky, durationMs, actions, onClick }: Toast): number | null {
  if (sticky) return null;
  const hasSomethingToClick = onClick !== undefined || (actions ?? []).length > 0;
  return durationMs ?? (hasSomethingToClick ? null : TOAST_DURATION_MS);
}
