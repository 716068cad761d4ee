import {
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';

/** Dragging the line to within this distance of the lower edge collapses the lower half. */
const CLOSE_THRESHOLD_PX = 100;
const START = 0.55;
const [MIN, MAX, KEY_STEP] = [0.15, 0.85, 0.05];

const inBounds = (fraction: number) => Math.min(Math.max(fraction, MIN), MAX);

interface VerticalSplitProps {
  top: ReactNode;
  bottom: ReactNode;
  /** Only the top bar of the lower half shows. */
  collapsed?: boolean;
  onCollapse(): void;
  onExpand(): void;
}

/** Two parts, one above the other, with a line between them that can be dragged. */
export function VerticalSplit({ top, bottom, collapsed = false, onCollapse, onExpand }: VerticalSplitProps) {
  const container = useRef<HTMLDivElement>(null);
  const [fraction, setFraction] = useState(START);
  const [drag, setDrag] = useState<DOMRect | null>(null);
  /** While the lower half is collapsed, a drag does nothing until the pointer has left the lower edge. */
  const isEngaged = useRef(false);

  const begin = (event: PointerEvent) => {
    if (event.button !== 0 || !container.current) return;
    event.preventDefault();
    isEngaged.current = !collapsed;
    setDrag(container.current.getBoundingClientRect());
  };
  const move = useEffectEvent(({ clientY }: globalThis.PointerEvent) => {
    if (!drag) return;
    const isNearEnd = clientY > drag.bottom - CLOSE_THRESHOLD_PX;
    if (isNearEnd && !isEngaged.current) return;
    if (isNearEnd) {
      setDrag(null);
      return onCollapse();
    }
    if (!isEngaged.current) onExpand();
    isEngaged.current = true;
    setFraction(inBounds((clientY - drag.top) / drag.height));
  });
  const release = useEffectEvent(() => {
    if (!isEngaged.current) onExpand();
    setDrag(null);
  });
  const isDragging = drag !== null;
  useEffect(() => {
    if (!isDragging) return;
    const watch = new AbortController();
    addEventListener('pointermove', (event) => move(event), watch);
    addEventListener('pointerup', () => release(), watch);
    for (const type of ['pointercancel', 'blur']) addEventListener(type, () => setDrag(null), watch);
    const { style } = document.body;
    [style.cursor, style.userSelect] = ['row-resize', 'none'];
    return () => {
      watch.abort();
      [style.cursor, style.userSelect] = ['', ''];
    };
  }, [isDragging]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const steps = { ArrowUp: fraction - KEY_STEP, ArrowDown: fraction + KEY_STEP, Home: MIN, End: MAX };
    const next = Object.hasOwn(steps, event.key) ? steps[event.key as keyof typeof steps] : null;
    if (next === null) return;
    event.preventDefault();
    if (!collapsed) setFraction(inBounds(next));
    else if (next < fraction) onExpand();
  };

  const half = `min-h-0 overflow-hidden ${isDragging ? 'pointer-events-none' : ''}`;
  return (
    <div ref={container} className="flex h-full flex-col">
      <div
        style={{ height: collapsed ? 'calc(100% - var(--spacing-band))' : `${fraction * 100}%` }}
        className={`shrink-0 ${half} ${isDragging ? '' : 'duration-layout ease-layout transition-[height] motion-reduce:transition-none'}`}
      >
        {top}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged */}
      <div
        role="separator"
        aria-orientation="horizontal"
        aria-label="Height of the lists"
        aria-valuenow={Math.round((collapsed ? 0 : 1 - fraction) * 100)}
        tabIndex={0}
        onPointerDown={begin}
        onKeyDown={onKeyDown}
        className={`hover:before:border-line-strong relative z-1 -my-1 h-2 shrink-0 cursor-row-resize touch-none -outline-offset-2 before:absolute before:inset-x-0 before:top-1 before:border-t ${isDragging ? 'before:border-line-strong' : 'before:border-line'}`}
      />
      <div className={`grow ${half}`}>{bottom}</div>
    </div>
  );
}
