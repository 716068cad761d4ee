import { ChevronRight } from 'lucide-react';

interface AnimatedChevronProps {
  open: boolean;
  size?: number;
  strokeWidth?: number;
  className?: string;
  /** In degrees. */
  closedRotation?: number;
  openRotation?: number;
}

/** Lets clicks through: `rotate` lifts it above a button that fills the row behind it. */
export function AnimatedChevron({
  open,
  size = 12,
  strokeWidth = 2,
  className = '',
  closedRotation = 0,
  openRotation = 90,
}: AnimatedChevronProps) {
  return (
    <ChevronRight
      size={size}
      strokeWidth={strokeWidth}
      style={{ rotate: `${open ? openRotation : closedRotation}deg` }}
      className={`duration-layout pointer-events-none shrink-0 transition-[rotate] ease-[cubic-bezier(0.65,0.05,0.36,1)] motion-reduce:transition-none ${className}`}
    />
  );
}
