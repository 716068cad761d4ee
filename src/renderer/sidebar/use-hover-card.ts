import { useCallback, useEffect, useRef, useState } from 'react';

const HOVER_CARD_OPEN_MS = 450;
/** The delay while another card is open or has just closed. */
const HOVER_CARD_WARM_OPEN_MS = 40;
const HOVER_CARD_WARM_LINGER_MS = 400;
/** The time for moving the pointer from a row into its card. */
const HOVER_CARD_CLOSE_GRACE_MS = 140;

type Timer = ReturnType<typeof setTimeout>;

/** Hides the card that is open now. The window has at most one. */
let activeHoverCardSetter: (() => void) | null = null;
let hoverCardWarmUntil = 0;

/** A card about a row. It opens when the pointer rests on the row, or almost at once after another card. */
export function useHoverCard() {
  const [state, setState] = useState<'idle' | 'armed' | 'open'>('idle');
  const opening = useRef<Timer>(undefined);
  const closing = useRef<Timer>(undefined);
  const hide = useCallback(() => setState('armed'), []);

  const stop = useCallback(() => {
    for (const timer of [opening, closing]) {
      clearTimeout(timer.current);
      timer.current = undefined;
    }
    if (activeHoverCardSetter === hide) activeHoverCardSetter = null;
  }, [hide]);
  useEffect(() => stop, [stop]);

  const armHoverCard = () => {
    clearTimeout(closing.current);
    closing.current = undefined;
    if (state === 'open' || opening.current) return;
    setState('armed');
    const isWarm = activeHoverCardSetter !== null || Date.now() < hoverCardWarmUntil;
    opening.current = setTimeout(
      () => {
        opening.current = undefined;
        activeHoverCardSetter?.();
        activeHoverCardSetter = hide;
        setState('open');
      },
      isWarm ? HOVER_CARD_WARM_OPEN_MS : HOVER_CARD_OPEN_MS,
    );
  };

  const closeHoverCard = () => {
    stop();
    if (state === 'open') hoverCardWarmUntil = Date.now() + HOVER_CARD_WARM_LINGER_MS;
    setState('idle');
  };

  const restHoverCard = () => {
    if (state !== 'open') return closeHoverCard();
    closing.current ??= setTimeout(closeHoverCard, HOVER_CARD_CLOSE_GRACE_MS);
  };

  return { state, armHoverCard, restHoverCard, closeHoverCard };
}
