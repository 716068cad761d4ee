import { Info, OctagonX, TriangleAlert, X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { useToastLifetime } from '../store/notices/toast-lifetime';
import type { Toast, ToastAction } from '../store/notices/toasts-slice';

const ICON_FOR_TYPE = { info: Info, warning: TriangleAlert, error: OctagonX };
const ICON_TINT = { info: 'text-highlight', warning: 'text-warning-ink', error: 'text-error-ink' };
/** The same time as `duration-toast-out` in the styles. */
const LEAVING_MS = 200;

interface ToastItemProps {
  toast: Toast;
  /** Whether the toast stays although its time is up. */
  isHeld: boolean;
  onDismiss(): void;
}

export function ToastItem({ toast, isHeld, onDismiss }: ToastItemProps) {
  const { type, title, description, actions = [], onClick, icon: Icon = ICON_FOR_TYPE[type], clampDescription } = toast;
  const { isLeaving, leave } = useLeaving(toast, onDismiss);
  useToastLifetime(toast, isHeld, leave);
  const choose = (run: () => void) => () => {
    if (isLeaving) return; // the second click of a double click
    run();
    leave();
  };

  const [button, links] = onClick ? [undefined, actions] : [actions[0], actions.slice(1)];
  const text = (
    <>
      <span className="text-highlight block font-medium">{title}</span>
      {description && (
        <span
          className={`${clampDescription ? 'line-clamp-2' : 'block'} ${onClick ? 'text-accent-ink group-hover:underline' : 'text-muted'}`}
        >
          {description}
        </span>
      )}
    </>
  );
  return (
    <div
      role={type === 'error' ? 'alert' : 'status'}
      className={`border-line bg-popover-bg shadow-popover rounded-card text-normal relative flex items-start gap-2.5 border py-3 pr-2 pl-3 wrap-anywhere transition ${isLeaving ? 'duration-toast-out opacity-0 ease-in motion-safe:-translate-y-3' : 'duration-layout ease-out starting:opacity-0 motion-safe:starting:-translate-y-3'}`}
    >
      <Icon size={18} aria-hidden className={`mt-px shrink-0 ${ICON_TINT[type]}`} />
      <div className="min-w-0 flex-1">
        {onClick ? (
          <button type="button" onClick={choose(onClick)} className="group text-left after:absolute after:inset-0">
            {text}
          </button>
        ) : (
          text
        )}
        {links.length > 0 && (
          <p className="text-muted">
            {links.map((action) => (
              <InlineLink key={action.label} {...action} onClick={choose(action.onClick)} />
            ))}
          </p>
        )}
      </div>
      {button && (
        <Button variant="primary" onClick={choose(button.onClick)} className="self-center">
          {button.label}
        </Button>
      )}
      <button
        type="button"
        aria-label="Dismiss"
        onClick={leave}
        className="text-dim hover:text-highlight duration-hover rounded-small relative p-0.5 transition-colors"
      >
        <X size={16} />
      </button>
    </div>
  );
}

function InlineLink({ prefix, label, onClick }: ToastAction) {
  return (
    <>
      {prefix && `${prefix} `}
      <button
        type="button"
        onClick={onClick}
        className="text-highlight decoration-line-strong relative underline underline-offset-3"
      >
        {label}
      </button>{' '}
    </>
  );
}

/** Lets the toast fade before it is removed. A toast that is updated while it fades stays. */
function useLeaving(toast: Toast, onLeft: () => void) {
  const [leaving, setLeaving] = useState<Toast | null>(null);
  const isLeaving = leaving === toast;
  const end = useEffectEvent(onLeft);
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(end, LEAVING_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);
  return { isLeaving, leave: () => setLeaving(toast) };
}
