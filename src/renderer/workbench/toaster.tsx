/*
 * Shows the store's toasts in a fixed column at the right edge. Each item runs its own timer and
 * asks the store to remove it when time is up, when it is dismissed, or when one of its buttons
 * has been used.
 */
import { Info, OctagonAlert, TriangleAlert } from 'lucide-react';
import { useEffect } from 'react';
import { useStore } from '../store/app-store';
import type { Toast } from '../store/notices/toasts-slice';
import { Button } from './controls';

const TOAST_DURATION_MS = 5000;
const ICONS = { info: Info, warning: TriangleAlert, error: OctagonAlert };

export function Toaster() {
  const toasts = useStore((state) => state.toasts);
  return (
    <div className="z-popover fixed top-24 right-4 flex w-80 flex-col gap-2">
      {toasts.map((toast) => (
        <ToastItem key={toast.id} toast={toast} />
      ))}
    </div>
  );
}

function ToastItem({ toast }: { toast: Toast }) {
  // A toast without an icon of its own gets the one for its type.
  const { id, title, description, type, actions = [], onClick, icon: Icon = ICONS[type], clampDescription } = toast;
  const { removeToast } = useStore.getState();
  // A toast that is told anew gets its whole time again.
  useEffect(() => {
    const lifetime = lifetimeOf(toast);
    if (lifetime === null) return;
    // Leaving early or a replaced toast object clears this timer, so an old timer can't cut short
    // the time of a toast told anew.
    const timer = setTimeout(removeToast, lifetime, toast.id);
    return () => clearTimeout(timer);
  }, [toast, removeToast]);
  // The toast goes after the action has run; if the action throws, it stays.
  const choose = (run: () => void) => () => {
    run();
    removeToast(id);
  };
  return (
    <div
      role={type === 'error' ? 'alert' : 'status'}
      className="bg-popover-bg rounded-large shadow-popover flex flex-wrap items-center gap-2 p-3"
    >
      <Icon size={16} aria-hidden />
      {onClick ? <Button name={title} onClick={choose(onClick)} /> : <b>{title}</b>}
      {description && <p className={clampDescription ? 'line-clamp-2 w-full' : 'w-full'}>{description}</p>}
      {actions.map(({ label, prefix, onClick: run }) => (
        <span key={label}>
          {prefix} <Button name={label} onClick={choose(run)} />
        </span>
      ))}
      <Button name="Dismiss" onClick={() => removeToast(id)} />
    </div>
  );
}

/** Null: it stays until the user has dealt with it. */
function lifetimeOf({ sticky, durationMs, actions, onClick }: Toast): number | null {
  if (sticky) return null;
  const hasSomethingToClick = onClick !== undefined || (actions ?? []).length > 0;
  // A given duration wins even over buttons: 8000 with an action means 8 seconds. With no
  // duration, a toast with an action stays, and a plain one goes after 5 seconds.
  return durationMs ?? (hasSomethingToClick ? null : TOAST_DURATION_MS);
}
