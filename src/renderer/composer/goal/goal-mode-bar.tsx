import { Target, X } from 'lucide-react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';

/** Stands above the composer while the next message is to become the thread's goal. */
export const GoalBar = ({ onLeave }: { onLeave(): void }) => (
  <div className="border-line bg-surface-raised text-normal rounded-large h-row mb-1.5 flex w-full shrink-0 items-center gap-2 border pr-0.75 pl-1.75">
    <Target size={14} aria-hidden="true" className="text-accent-ink shrink-0" />
    <span className="text-highlight shrink-0 font-medium">Goal mode</span>
    <span className="text-muted min-w-0 flex-1 truncate">Your next message sets the objective</span>
    <Tooltip message="Leave goal mode">
      <IconButton icon={X} aria-label="Leave goal mode" size="small" onClick={onLeave} />
    </Tooltip>
  </div>
);
