import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../components/ui/motion/reduced-motion';

/** A row that is moved again while it still glides combines both movements. */
const GLIDE = { duration: 250, easing: 'cubic-bezier(0.4, 0, 0.2, 1)', composite: 'add' } as const;

/**
 * Lets the rows of a list glide to their new places when their order changes. `order` has their ids; the returned ref
 * belongs on the list. Nothing glides when rows are added or removed.
 */
export function useFlipReorder(order: readonly string[]) {
  const list = useRef<HTMLUListElement>(null);
  const tops = useRef<ReadonlyMap<string, number>>(new Map());
  const rows = () => [...(list.current?.children ?? [])] as HTMLElement[];
  const remember = useEffectEvent(() => {
    tops.current = new Map(rows().map((row, index) => [order[index] ?? '', row.offsetTop]));
  });

  useEffect(() => {
    if (!list.current) return;
    const observer = new ResizeObserver(remember); // notes that open or grow move the rows below them
    observer.observe(list.current);
    return () => observer.disconnect();
  }, []);

  const glide = useEffectEvent(() => {
    const before = tops.current;
    remember();
    const isReorder = before.size === order.length && order.every((id) => before.has(id));
    if (!list.current || !isReorder || prefersReducedMotion()) return;
    const start = list.current.getBoundingClientRect().top - (rows()[0]?.offsetTop ?? 0);
    const isInView = (top: number) => start + top > 0 && start + top < innerHeight;
    // From here on, nothing may be measured: after each started animation, that would lay out the page again.
    for (const [index, row] of rows().entries()) {
      const id = order[index] ?? '';
      const [from = 0, to = 0] = [before.get(id), tops.current.get(id)];
      if (from === to || !(isInView(from) || isInView(to))) continue;
      row.animate([{ transform: `translateY(${from - to}px)` }, { transform: 'translateY(0)' }], GLIDE);
    }
  });
  const signature = order.join('\0');
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new order counts
  useLayoutEffect(() => glide(), [signature]);
  return list;
}
