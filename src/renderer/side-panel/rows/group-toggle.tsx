/*
 * Draws a button whose chevron and `aria-expanded` follow `open`; it holds no state itself, so the
 * caller must change `open` when `onToggle` is called.
 */
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';

interface GroupToggleProps {
  label: string;
  open: boolean;
  onToggle(): void;
}

/** A heading that folds and unfolds the rows below it. */
export function GroupToggle({ label, open, onToggle }: GroupToggleProps) {
  return (
    <button
      type="button"
      aria-expanded={open}
      onClick={onToggle}
      className="text-small text-dim hover:text-highlight duration-hover rounded-medium flex h-7 items-center gap-1.5 px-1 transition-colors"
    >
      <AnimatedChevron open={open} size={14} />
      {label}
    </button>
  );
}
