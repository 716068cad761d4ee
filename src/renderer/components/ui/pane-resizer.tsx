import type { KeyboardEvent, RefObject } from 'react';
import { usePointerResize } from './use-pointer-resize';

interface PaneResizerProps {
  label: string;
  /** The element at whose edge the pane is. */
  row: RefObject<HTMLElement | null>;
  edge: 'left' | 'right';
  /** In pixels. `onResize` must keep its value between `min` and `max`. */
  width: number;
  min: number;
  max: number;
  onResize(px: number): void;
  onClose(): void;
  onDraggingChange(dragging: boolean): void;
  className?: string;
}

const KEY_STEP_PX = 20;

/** The handle between a pane and what lies beside it, for pointer and keyboard. It fills its parent. */
export function PaneResizer({ label, row, edge, width, min, max, className = '', ...actions }: PaneResizerProps) {
  const { onPointerDown, onPointerMove, endDrag } = usePointerResize({
    containerRef: row,
    measure: (rect, x) => (edge === 'left' ? x - rect.left : rect.right - x),
    currentWidth: width,
    ...actions,
  });
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const outwards = edge === 'left' ? 'ArrowRight' : 'ArrowLeft';
    const inwards = edge === 'left' ? 'ArrowLeft' : 'ArrowRight';
    const widths = { [outwards]: width + KEY_STEP_PX, [inwards]: width - KEY_STEP_PX, Home: min, End: max };
    const next = widths[event.key];
    if (next === undefined) return;
    event.preventDefault();
    actions.onResize(next);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={width}
      aria-valuemin={min}
      aria-valuemax={max}
      tabIndex={0}
      className={`absolute inset-0 cursor-col-resize touch-none -outline-offset-2 ${className}`}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={endDrag}
      onPointerCancel={endDrag}
      onKeyDown={onKeyDown}
    />
  );
}
