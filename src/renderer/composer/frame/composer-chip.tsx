import type { LucideIcon } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';
import { useLatest } from '../../components/ui/use-latest';

interface ComposerChipProps {
  /** Whether the chip has something to show. */
  show: boolean;
  icon: LucideIcon;
  ariaLabel: string;
  onClick(): void;
  /** What the label is about. When that changes, the chip folds over the old label and opens with the new one. */
  contentKey?: string;
  /** The label. Without one, the chip is only its icon. */
  children?: ReactNode;
}

const IN_OUT = 'cubic-bezier(0.65, 0, 0.35, 1)';

/**
 * A folded chip is a circle around its icon. Chips are folded for a moment when they come, go, or change their label.
 */
type Stage = 'open' | 'folded' | 'gone';

const SLOT: Record<Stage, string> = {
  open: 'w-max delay-250 duration-350 ease-[cubic-bezier(0.65,0,0.35,1)]',
  folded: 'w-10 duration-350 ease-[cubic-bezier(0.65,0,0.35,1)] starting:w-0',
  gone: 'w-0 delay-450 duration-300 ease-[cubic-bezier(0.25,1,0.5,1)]',
};
const PILL: Record<Stage, string> = {
  open: '',
  folded: 'delay-100 duration-250 ease-out starting:opacity-0',
  gone: 'opacity-0 delay-200 duration-250 ease-in',
};

/** One of the chips in a row. The others move aside as it grows, and close the gap when it has gone. */
export function ComposerChip(props: ComposerChipProps) {
  const subject = props.show ? (props.contentKey ?? '') : null;
  const [shown, setShown] = useState(subject);
  const [stage, setStage] = useState<Stage>('open');
  const isCurrent = subject === shown;
  if (shown === null && subject !== null) setShown(subject);
  if (stage === (isCurrent ? 'gone' : 'open')) setStage('folded');

  const slot = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    if (!slot.current) return;
    const movements = slot.current.getAnimations({ subtree: true }); // none under reduced motion
    // In a hidden thread the animations would wait, and run when it shows.
    if (!slot.current.checkVisibility()) for (const movement of movements) movement.finish();
    if (stage === 'open') return;
    let isOutdated = false;
    void Promise.allSettled(movements.map(({ finished }) => finished)).then(() => {
      if (isOutdated) return;
      if (isCurrent) setStage('open');
      else if (subject === null && stage === 'folded') setStage('gone');
      else setShown(subject);
    });
    return () => {
      isOutdated = true;
    };
  }, [stage, subject, isCurrent]);

  const content = useRef<HTMLSpanElement>(null);
  useLastPlace(slot, shown !== null);
  useGlide(slot, content, shown !== null);
  const { icon: Icon, ariaLabel, children } = useLatest(props, isCurrent);
  if (shown === null) return null;
  return (
    <span
      ref={slot}
      inert={subject === null}
      className={`h-pill flex transition-[width] [interpolate-size:allow-keywords] motion-reduce:transition-none ${SLOT[stage]}`}
    >
      <button
        type="button"
        aria-label={ariaLabel}
        onClick={props.onClick}
        className={`border-line bg-surface-raised text-small text-muted hover:bg-surface-hover mx-0.75 flex min-w-8.5 grow items-center rounded-full border px-2.5 transition-opacity motion-reduce:transition-none ${PILL[stage]}`}
      >
        <span className="flex overflow-hidden">
          <span ref={content} className="flex shrink-0 items-center gap-1.5 whitespace-nowrap">
            <Icon size={12} />
            {children}
          </span>
        </span>
      </button>
    </span>
  );
}

/** Puts a chip that appears at the right end of the row, where it stays. */
function useLastPlace(slot: RefObject<HTMLElement | null>, isThere: boolean) {
  useLayoutEffect(() => {
    if (!isThere || !slot.current) return;
    const row = [...(slot.current.parentElement?.children ?? [])] as HTMLElement[];
    slot.current.style.order = String(1 + Math.max(...row.map(({ style }) => Number(style.order))));
  }, [slot, isThere]);
}

/** Animates an open chip to its new width when its label becomes longer or shorter. */
function useGlide(slot: RefObject<HTMLElement | null>, content: RefObject<HTMLElement | null>, isThere: boolean) {
  useEffect(() => {
    if (!isThere || !content.current) return;
    let width: number | null = null;
    const sizes = new ResizeObserver(([entry]) => {
      const change = (entry?.contentRect.width ?? 0) - (width ?? Number.NaN);
      width = entry?.contentRect.width ?? 0;
      if (!(Math.abs(change) > 2) || !slot.current || prefersReducedMotion()) return;
      if (slot.current.getAnimations().length > 0) return; // they end at the new width
      const to = slot.current.offsetWidth;
      slot.current.animate({ width: [`${to - change}px`, `${to}px`] }, { duration: 150, easing: IN_OUT });
    });
    sizes.observe(content.current);
    return () => sizes.disconnect();
  }, [slot, content, isThere]);
}
