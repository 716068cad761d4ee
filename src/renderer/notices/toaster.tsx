import { useRef, useState } from 'react';
import { useStore } from '../store/app-store';
import type { Toast } from '../store/notices/toasts-slice';
import { ToastItem } from './toast-item';

interface Held {
  toasts: readonly Toast[];
  /** The distance between the toasts and the window's lower edge. */
  bottom: number;
}

/** `isSignedOut`: the screen under the toasts is dark in both colour schemes, and anybody may read it. */
export function Toaster({ isSignedOut = false }: { isSignedOut?: boolean }) {
  const toasts = useStore((state) => state.toasts).filter(({ holds }) => !(isSignedOut && holds));
  const stack = useRef<HTMLElement>(null);
  /** Set while the pointer or the focus is on the toasts. They then stay where they are, and new ones appear above them. */
  const [held, setHeld] = useState<Held | null>(null);
  /** The element that had the focus before the toasts got it. */
  const focusedBefore = useRef<HTMLElement>(null);
  const shown = held ? aroundHeld(held.toasts, toasts) : toasts;
  if (shown.length === 0) return null;

  const hold = () => {
    const section = stack.current as HTMLElement;
    section.onpointerleave = release; // React tells nothing if the toast under the pointer has gone
    const { bottom } = section.getBoundingClientRect();
    setHeld((current) => current ?? { toasts: shown, bottom: innerHeight - bottom });
  };
  const release = () => {
    if (!stack.current?.matches(':hover, :focus-within')) setHeld(null);
  };
  const remove = (id: string) => {
    if (stack.current?.matches(':focus-within')) focusedBefore.current?.focus({ preventScroll: true });
    useStore.getState().removeToast(id);
    const isLast = shown.length === 1;
    // A removed toast takes the focus with it without a blur event, so `release` isn't called.
    const isLeft = isLast || !stack.current?.matches(':hover');
    setHeld((current) => (isLeft ? null : current && { ...current, toasts: without(current.toasts, id) }));
  };
  return (
    // Scrolls when there are more toasts than fit. The padding is room for their shadows.
    <div
      style={held ? { bottom: held.bottom - 40 } : undefined}
      className={`${isSignedOut ? 'dark text-primary' : ''} z-popover pointer-events-none fixed top-0 right-0 bottom-[calc(anchor(--below-toasts_top,0px)-24px)] flex flex-col-reverse overflow-y-auto pt-4 pr-4 pb-10 pl-8`}
    >
      <section
        ref={stack}
        aria-label="Notices"
        onPointerEnter={hold}
        onFocus={({ currentTarget, relatedTarget }) => {
          if (!currentTarget.contains(relatedTarget)) focusedBefore.current = relatedTarget as HTMLElement | null;
          hold();
        }}
        onBlur={release}
        className="pointer-events-auto flex max-w-90 min-w-70 flex-col gap-2"
      >
        {shown.map((toast) => (
          <ToastItem key={toast.id} toast={toast} isHeld={held !== null} onDismiss={() => remove(toast.id)} />
        ))}
      </section>
    </div>
  );
}

/** Returns the held toasts with their latest texts, below the toasts that have appeared since. */
function aroundHeld(held: readonly Toast[], toasts: readonly Toast[]): readonly Toast[] {
  const latest = new Map(toasts.map((toast) => [toast.id, toast]));
  const kept = held.map((toast) => latest.get(toast.id) ?? toast);
  return [...toasts.filter(({ id }) => !held.some((toast) => toast.id === id)), ...kept];
}

const without = (toasts: readonly Toast[], id: string) => toasts.filter((toast) => toast.id !== id);
