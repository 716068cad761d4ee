import { Button } from '../../components/ui/controls/button';
import { Spinner } from '../../components/ui/controls/spinner';

interface UsageNoteProps {
  isLate: boolean;
  /** Only given after a failure. */
  onRetry?: () => void;
  children: string;
}

/** Stands in place of the usage while it loads, or says why there is none. */
export const UsageNote = ({ isLate, onRetry, children }: UsageNoteProps) =>
  isLate ? (
    <div role="status" aria-label="Loading" className="flex">
      <Spinner size={20} />
    </div>
  ) : (
    <div className="text-normal text-muted pointer-events-auto flex items-center gap-3">
      {children}
      {onRetry && <Button onClick={onRetry}>Try again</Button>}
    </div>
  );
