import { createContext, useContext, useEffect, useMemo, useRef, useState } from 'react';

const RESET_DELAY_MS = 200;

/** A group of neighbouring previews. Once the pointer has waited for one of them, the others open without a delay. */
export interface HoverGroupState {
  hasHoveredLongEnough: boolean;
  setHasHoveredLongEnough(hasHovered: boolean): void;
}

export const HoverStateContext = createContext<HoverGroupState | null>(null);

/** Null outside any group. */
export const useHoverState = () => useContext(HoverStateContext);

/** Makes a group for an area, which gets the two handlers. The delay applies again 200 ms after the pointer has left it. */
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
