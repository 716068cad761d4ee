import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';

/** Which of several questions or calls is on show. */
export interface StepsProps {
  /** From 0. */
  index: number;
  count: number;
  onBack?: () => void;
  onForward?: () => void;
  /** What the buttons' labels call one of them, as in "Next question". */
  noun?: string;
}

/** Stands at the top right of a card. */
export function Steps({ index, count, onBack, onForward, noun }: StepsProps) {
  const name = (direction: string) => (noun ? `${direction} ${noun}` : direction);
  return (
    <span
      role="none"
      onMouseDown={keepFocus}
      className="text-small text-muted -mt-0.5 -mr-2 flex shrink-0 items-center tabular-nums"
    >
      <Step icon={ChevronLeft} name={name('Previous')} hotkey="←" onStep={onBack} />
      {index + 1} of {count}
      <Step icon={ChevronRight} name={name('Next')} hotkey="→" onStep={onForward} />
    </span>
  );
}

/** A greyed-out button lets the press through. */
const keepFocus = (press: MouseEvent) => (press.target as Element).closest('button') ?? press.preventDefault();

interface StepProps {
  icon: LucideIcon;
  name: string;
  hotkey: string;
  onStep?: () => void;
}

/** Keeps the focus, also at the last step. The next Enter would else answer the prompt. */
function Step({ icon, name, hotkey, onStep }: StepProps) {
  const [isInUse, setIsInUse] = useState(false);
  return (
    <Tooltip message={name} hotkey={hotkey}>
      <IconButton
        icon={icon}
        aria-label={name}
        size="small"
        disabled={!onStep && !isInUse}
        aria-disabled={!onStep}
        onClick={onStep}
        onFocus={() => setIsInUse(true)}
        onBlur={() => setIsInUse(false)}
      />
    </Tooltip>
  );
}
