import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../components/ui/motion/reduced-motion';

const MS_PER_LETTER = 40;
const SHORTEST_MS = 600;

/**
 * Reveals a new title letter by letter, unless the user has typed it. Call the returned function with a title that the
 * user gives: that one shows at once, and so does the old one if it comes back.
 */
export function useTitleReveal(titleRef: RefObject<HTMLElement | null>, title: string) {
  const shown = useRef(title);
  const rename = useRef<{ from: string; to: string | null }>(null);
  useLayoutEffect(() => {
    if (title === shown.current) return;
    shown.current = title;
    const { from, to } = rename.current ?? {};
    if (title === to) {
      rename.current = { from: String(from), to: null };
    } else if (title === from) {
      rename.current = null;
    } else if (!prefersReducedMotion()) {
      const duration = Math.max(SHORTEST_MS, title.length * MS_PER_LETTER);
      const hidden = titleRef.current?.matches(':dir(rtl)') ? 'inset(0 0 0 100%)' : 'inset(0 100% 0 0)';
      titleRef.current?.animate([{ clipPath: hidden }, { clipPath: 'inset(0 -12px)' }], duration);
    }
  }, [title, titleRef]);
  return (to: string) => {
    rename.current = { from: shown.current, to };
  };
}
