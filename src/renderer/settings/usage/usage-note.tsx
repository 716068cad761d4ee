import { Spinner } from '../../components/ui/controls/spinner';

interface UsageNoteProps {
  isLate: boolean;
  children: string;
}

/** Stands in place of the usage while it loads, or says why there is none. */
export const UsageNote = ({ isLate, children }: UsageNoteProps) =>
  isLate ? (
    <div role="status" aria-label="Loading" className="flex">
      <Spinner size={20} />
    </div>
  ) : (
    <p className="text-normal text-muted">{children}</p>
  );
