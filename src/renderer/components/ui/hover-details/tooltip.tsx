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
  /** The anchor is running text: the card attaches to the line that the pointer came in on. */
  inline?: boolean;
  /** A pointer that came while the tooltip was disabled opens it as soon as it is enabled. */
  openOnEnable?: boolean;
  /** The anchor moves by itself; the card follows its `data-tooltip-anchor`, or else its first child. */
  followAnchor?: boolean;
  children: ReactNode;
}

/** A stay of the pointer on the anchor. Once a press or a change of `disabled` has spent it, no card shows until the next. */
interface Visit {
  anchor: HTMLElement;
  /** Where the pointer came in. */
  y: number;
  isSpent: boolean;
}

/**
 * Pages hold thousands of tooltips, and one of them is open: timers, positioning and the card are mounted only while
 * the pointer is on the anchor.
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
        // Dialogs and menus that the anchor opened are no part of it.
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

/** The shortcut belongs to the control, also while no card shows. */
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

/** The part of running text that lies on the line of the point. */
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
