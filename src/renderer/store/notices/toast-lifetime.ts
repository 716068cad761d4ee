import { useEffect, useEffectEvent } from 'react';
import type { Toast } from './toasts-slice';

const TOAST_DURATION_MS = 5000;

/** Ends the toast when its time is up. The time begins anew when the toast is updated, and when it is no longer held. */
export function useToastLifetime(toast: Toast, isHeld: boolean, onEnd: () => void) {
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const lifetime = lifetimeOf(toast);
    if (lifetime === null || isHeld) return;
    const timer = setTimeout(end, lifetime);
    return () => clearTimeout(timer);
  }, [toast, isHeld]);
}

/** Returns how long the toast stays, or null if it stays until the user has dealt with it. */
function lifetimeOf({ sticky, durationMs, actions, onClick }: Toast): number | null {
  if (sticky) return null;
  const hasSomethingToClick = onClick !== undefined || (actions ?? []).length > 0;
  return durationMs ?? (hasSomethingToClick ? null : TOAST_DURATION_MS);
}
