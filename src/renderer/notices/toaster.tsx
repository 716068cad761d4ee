import { useMeantClicks } from '../components/ui/clicks/use-meant-clicks';
import { useStore } from '../store/app-store';
import { ToastItem } from './toast-item';

/** `isSignedOut`: the screen under the toasts is dark in both colour schemes, and anybody may read it. */
export function Toaster({ isSignedOut = false }: { isSignedOut?: boolean }) {
  const toasts = useStore((state) => state.toasts).filter(({ holds }) => !(isSignedOut && holds));
  const clicks = useMeantClicks(toasts.map(({ id }) => id).reverse());
  if (toasts.length === 0) return null;
  return (
    // Scrolls when there are more toasts than fit. The padding is room for their shadows.
    <div
      className={`${isSignedOut ? 'dark text-primary' : ''} z-popover pointer-events-none fixed top-0 right-0 bottom-[calc(anchor(--below-toasts_top,0px)-24px)] flex flex-col-reverse overflow-y-auto pt-4 pr-4 pb-10 pl-8`}
    >
      <section
        {...clicks}
        aria-label="Notices"
        onMouseDown={(event) => event.preventDefault()} // the focus would disappear with the toast
        className="pointer-events-auto flex max-w-90 min-w-70 flex-col gap-2"
      >
        {toasts.map((toast) => (
          <ToastItem key={toast.id} toast={toast} onDismiss={() => useStore.getState().removeToast(toast.id)} />
        ))}
      </section>
    </div>
  );
}
