import { autoUpdate, flip, offset, type Placement, shift, useFloating } from '@floating-ui/react';
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { ariaKeyshortcuts } from '../../../keys/aria-keyshortcuts';
import { KeyChip } from '../controls/key-chip';

export type TooltipPlacement = 'above' | 'below' | 'left' | 'right';

interface TooltipProps {
  message: ReactNode;
  icon?: LucideIcon;
  hotkey?: string;
  placement?: TooltipPlacement;
  gap?: number;
  zIndex?: number;
  disabled?: boolean;
  /** Milliseconds of rest before the card opens. */
  delay?: number;
  /** For an anchor in running text. The card is attached to the line at which the pointer came in. */
  inline?: boolean;
  /** If the pointer came while the tooltip was disabled, the card opens as soon as it is enabled. */
  openOnEnable?: boolean;
  /** For an anchor that moves. The card follows its child with `data-tooltip-anchor`, or else its first child. */
  followAnchor?: boolean;
  children: ReactNode;
}

/** One stay of the pointer on the anchor. After a press or a change of `disabled`, no card is shown until the next stay. */
interface Visit {
  anchor: HTMLElement;
  /** The height at which the pointer came in. */
  y: number;
  isSpent: boolean;
}

/**
 * Shows a card while the pointer rests on its children. Pages have thousands of tooltips, so timers, positioning and
 * the card are mounted only while the pointer is there.
 */
export function Tooltip(props: TooltipProps) {
  const [visit, setVisit] = useState<Visit | null>(null);
  const spend = () => setVisit((current) => current && { ...current, isSpent: true });
  const { hotkey } = props;
  return (
    <span
      ref={hotkey ? (anchor) => tellShortcut(anchor, hotkey) : undefined}
      className={props.inline ? undefined : 'inline-flex'}
      onPointerEnter={({ currentTarget: anchor, target, clientY: y }) => {
        // Events also come from dialogs and menus that the anchor has opened. They don't count.
        if (anchor.contains(target as Node)) setVisit({ anchor, y, isSpent: false });
      }}
      onPointerLeave={() => setVisit(null)}
      onPointerDown={spend}
    >
      {props.children}
      {visit && !visit.isSpent && <Visited {...props} visit={visit} spend={spend} />}
    </span>
  );
}

/** Tells screen readers the shortcut of the control, even while no card is shown. */
function tellShortcut(anchor: HTMLElement | null, hotkey: string) {
  const control = anchor?.querySelector('button, a');
  control?.setAttribute('aria-keyshortcuts', ariaKeyshortcuts(hotkey) ?? '');
  return () => control?.removeAttribute('aria-keyshortcuts');
}

interface VisitedProps extends TooltipProps {
  visit: Visit;
  spend(): void;
}

function Visited({ spend, ...props }: VisitedProps) {
  const { disabled = false, delay = 0, openOnEnable = false } = props;
  const [isDue, setIsDue] = useState(delay <= 0);
  useEffect(() => {
    if (isDue) return;
    const timer = setTimeout(() => setIsDue(true), delay);
    return () => clearTimeout(timer);
  }, [isDue, delay]);

  const wasDisabled = useRef(disabled);
  useLayoutEffect(() => {
    if (disabled === wasDisabled.current) return;
    wasDisabled.current = disabled;
    if (disabled || !openOnEnable) spend();
  }, [disabled, openOnEnable, spend]);

  return isDue && !disabled && <Card {...props} />;
}

function Card({
  message,
  icon: Icon,
  hotkey,
  placement = 'above',
  gap = 4,
  zIndex,
  inline = false,
  followAnchor = false,
  visit,
}: Omit<VisitedProps, 'spend'>) {
  const id = useId();
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement: toFloatingPlacement(placement),
    middleware: [offset(gap), flip(), shift({ padding: 8 })],
    whileElementsMounted: (reference, card, update) =>
      autoUpdate(reference, card, update, { animationFrame: followAnchor }),
  });

  useLayoutEffect(() => {
    const { anchor } = visit;
    refs.setReference(inline ? lineAt(visit) : followAnchor ? movingPart(anchor) : anchor);
    anchor.setAttribute('aria-describedby', id);
    return () => anchor.removeAttribute('aria-describedby');
  }, [visit, inline, followAnchor, refs, id]);

  return createPortal(
    <span
      ref={refs.setFloating}
      id={id}
      role="tooltip"
      style={{ ...floatingStyles, zIndex }}
      className="z-tooltip rounded-large border-line bg-popover-bg text-primary text-small shadow-popover pointer-events-none inline-flex min-h-6.5 w-max max-w-80 items-center gap-1.5 border px-2 py-1 wrap-anywhere"
    >
      {Icon && <Icon size={12} strokeWidth={2} className="text-dim shrink-0" />}
      {message}
      {hotkey && (
        <span aria-hidden="true" className="inline-flex">
          <KeyChip>{hotkey}</KeyChip>
        </span>
      )}
    </span>,
    document.body,
  );
}

const movingPart = (anchor: Element) =>
  anchor.querySelector('[data-tooltip-anchor]') ?? anchor.firstElementChild ?? anchor;

/** Returns the part of the running text in the line at which the pointer came in. */
function lineAt({ anchor, y }: Visit) {
  const line = [...anchor.getClientRects()].findIndex(({ top, bottom }) => top <= y && y <= bottom);
  return {
    contextElement: anchor,
    getBoundingClientRect: () => anchor.getClientRects()[line] ?? anchor.getBoundingClientRect(),
  };
}

export function toFloatingPlacement(placement: TooltipPlacement): Placement {
  return ({ above: 'top', below: 'bottom', left: 'left', right: 'right' } as const)[placement];
}
