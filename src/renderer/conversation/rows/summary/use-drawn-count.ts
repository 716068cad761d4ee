import { useEffect, useState } from 'react';
import { drawInTurn } from '../../../components/ui/draw-in-turn';

/** How many parts are drawn at first. They fill a window. */
const FIRST_PARTS = 2;

/** Returns how many of `count` parts to draw: at first those that fill the window, then one more at a time. */
export function useDrawnCount(count: number): number {
  const [drawn, setDrawn] = useState(FIRST_PARTS);
  useEffect(() => {
    if (drawn === Number.POSITIVE_INFINITY) return;
    return drawInTurn(() => setDrawn(drawn < count ? drawn + 1 : Number.POSITIVE_INFINITY));
  }, [drawn, count]);
  return Math.min(drawn, count);
}
