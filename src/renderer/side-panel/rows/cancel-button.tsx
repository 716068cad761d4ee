import { Square } from 'lucide-react';
import { asOneClick } from '../../components/ui/clicks/double-clicks';
import { Tooltip } from '../../components/ui/hover-details/tooltip';

interface CancelButtonProps {
  label: string;
  /** Tab skips the button, since the tab that the card opens has the same one. */
  isSkipped?: boolean;
  onCancel(): void;
}

/** Stops the job, timer or subagent of its card or tab. */
export function CancelButton({ label, isSkipped, onCancel }: CancelButtonProps) {
  return (
    <Tooltip message={label}>
      <button
        type="button"
        data-cancel=""
        aria-label={label}
        tabIndex={isSkipped ? -1 : undefined}
        onClick={(event) => {
          event.stopPropagation();
          asOneClick(onCancel)(event);
        }}
        className="text-faint hover:text-highlight duration-hover rounded-small relative z-1 flex size-5 shrink-0 items-center justify-center transition-colors"
      >
        <Square size={12} fill="currentColor" strokeWidth={0} />
      </button>
    </Tooltip>
  );
}
