import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { isAbove } from '../components/ui/floating-layer';

/**
 * Keeps the focus in a list while its rows move or disappear. It stays with its row, or goes to the row that takes its
 * place. Call this in the component that draws the rows, and spread the result on the element around them.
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
    if (!row) return; // the row's menu has the focus
    const isTyping = target instanceof HTMLInputElement; // a row never gets the focus back from its title field
    latest.current = isTyping ? null : { id: row.dataset.workspace, place: rows().indexOf(row) };
  };
  const onBlur = ({ relatedTarget }: FocusEvent) => {
    if (!isAbove(relatedTarget, area.current) && document.hasFocus()) latest.current = null;
  };
  return { ref: area, onFocus, onBlur };
}
