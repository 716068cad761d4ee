import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isAbove } from '../components/ui/floating-layer';

/**
 * A row may go, or move to another list, while somebody is at it by keys. The focus then stays with it, or goes to the
 * row that has come up in its place. To be called where the rows are drawn, with the result on what holds them.
 */
export function useKeptFocus() {
  const area = useRef<HTMLDivElement>(null);
  const latest = useRef<{ id: string | undefined; place: number }>(null);
  const rows = () => [...(area.current?.querySelectorAll<HTMLElement>('[data-workspace]') ?? [])];

  useLayoutEffect(() => {
    if (!latest.current) return;
    const { id, place } = latest.current;
    const all = rows();
    const found = all.findIndex((row) => row.dataset.workspace === id);
    if (found >= 0) latest.current.place = found;
    if (document.activeElement !== document.body) return;
    const row = all[found] ?? all[Math.min(place, all.length - 1)];
    row?.querySelector('button')?.focus({ preventScroll: true });
  });

  const onFocus = ({ target }: FocusEvent) => {
    const row = target.closest<HTMLElement>('[data-workspace]');
    if (!row) return; // its menu
    const isTyping = target instanceof HTMLInputElement; // what comes next is no press on a row
    latest.current = isTyping ? null : { id: row.dataset.workspace, place: rows().indexOf(row) };
  };
  const onBlur = ({ relatedTarget }: FocusEvent) => {
    const isInMenu = relatedTarget && isAbove(relatedTarget, area.current);
    if (!isInMenu && document.hasFocus()) latest.current = null;
  };
  return { ref: area, onFocus, onBlur };
}
