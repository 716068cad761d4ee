import { ChevronLeft, ChevronRight } from 'lucide-react';
import { HeaderButton } from './header-button';

interface StepButtonsProps {
  hasBack: boolean;
  hasForward: boolean;
  onStep(direction: 'back' | 'forward'): void;
}

/** Lead back and forward through the paths that the header has shown. */
export const StepButtons = ({ hasBack, hasForward, onStep }: StepButtonsProps) => (
  <>
    <HeaderButton icon={ChevronLeft} label="Back" disabled={!hasBack} onClick={() => onStep('back')} />
    <HeaderButton icon={ChevronRight} label="Forward" disabled={!hasForward} onClick={() => onStep('forward')} />
  </>
);
