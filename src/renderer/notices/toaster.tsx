import { Info, OctagonAlert, TriangleAlert } from 'lucide-react';
import { useStore } from '../store/app-store';
import { useToastLifetime } from '../store/notices/toast-lifetime';
import type { Toast } from '../store/notices/toasts-slice';
import { Button } from '../workbench/controls';

const ICONS = { info: Info, warning: TriangleAlert, error: OctagonAlert };

/** `forceDark`: what lies under the toasts is dark in both colour schemes. */
export function Toaster({ forceDark = false }: { forceDark?: boolean }) {
  const toasts = useStore((state) => state.toasts);
  return (
    <div className={`${forceDark ? 'dark text-primary' : ''} z-popover fixed top-24 right-4 flex w-80 flex-col gap-2`}>
      {toasts.map((toast) => (
        <ToastItem key={toast.id} toast={toast} />
      ))}
    </div>
  );
}

function ToastItem({ toast }: { toast: Toast }) {
  const { id, title, description, type, actions = [], onClick, icon: Icon = ICONS[type], clampDescription } = toast;
  const { removeToast } = useStore.getState();
  const remove = () => removeToast(id);
  useToastLifetime(toast, remove);
  const choose = (run: () => void) => () => {
    run();
    remove();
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
      <Button name="Dismiss" onClick={remove} />
    </div>
  );
}
