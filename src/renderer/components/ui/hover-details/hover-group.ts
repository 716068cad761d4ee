import { createContext, useContext, useEffect, useMemo, useRef, useState } from 'react';

const RESET_DELAY_MS = 200;

/** Previews that lie side by side: once one has waited out its delay, its neighbours open at once. */
export interface HoverGroupState {
  hasHoveredLongEnough: boolean;
  setHasHoveredLongEnough(hasHovered: boolean): void;
}

export const HoverStateContext = createContext<HoverGroupState | null>(null);

/** Null outside any group. */
export const useHoverState = () => useContext(HoverStateContext);

/** A group that forgets 200 ms after the pointer has left its area, which gets the two handlers. */
export function useHoverGroupState() {
  const [hasHoveredLongEnough, setHasHoveredLongEnough] = useState(false);
  const reset = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(reset.current), []);
  const hoverState = useMemo(() => ({ hasHoveredLongEnough, setHasHoveredLongEnough }), [hasHoveredLongEnough]);
  return {
    hoverState,
    onMouseEnter: () => clearTimeout(reset.current),
    onMouseLeave: () => {
      clearTimeout(reset.current);
      reset.current = setTimeout(() => setHasHoveredLongEnough(false), RESET_DELAY_MS);
    },
  };
}
