import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { type RowKey, rowKindOf, rowSourceIds } from '@vorn/client-core/transcript/row-keys';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';
import { useSessionStore } from '../../store/session/session-scope';
import type { TranscriptElements } from './use-transcript-scroll';

interface SendGlideOptions {
  threadId: string;
  isActive: boolean;
  keys: readonly RowKey[];
  /** The user has scrolled up. */
  canScrollDown: boolean;
  scrollToBottom(): void;
}

/**
 * Animates a message that was sent in this window from the composer to its place. Returns whether one is on its way.
 */
export function useSendGlide(
  { scroller, lastTurn }: Pick<TranscriptElements, 'scroller' | 'lastTurn'>,
  { threadId, isActive, keys, canScrollDown, scrollToBottom }: SendGlideOptions,
): boolean {
  const session = useSessionStore();
  const [isGliding, setIsGliding] = useState(false);
  const animation = useRef<Animation>(null);

  const glide = useEffectEvent((key: RowKey) => {
    const [id = ''] = rowSourceIds(key);
    if (!isActive || rowKindOf(key) !== 'u' || !session.getState().claimLocalSend(id)) return;
    // A queued message was sent a while ago. If the user has scrolled up since then, they stay there.
    const isFromQueue = selectThreadMessages(session.getState(), threadId)?.get(id)?.seq !== null;
    if (isFromQueue && canScrollDown) return;
    scrollToBottom();
    const message = lastTurn.current?.querySelector('article'); // the article clips what moves within it
    if (!message || !scroller.current || prefersReducedMotion()) return;
    const way = scroller.current.getBoundingClientRect().bottom - message.getBoundingClientRect().top;
    if (way <= 0) return;
    animation.current?.cancel();
    const movement = message.animate([{ transform: `translateY(${way}px)` }, {}], {
      duration: 420,
      easing: 'cubic-bezier(0.16, 1, 0.3, 1)',
    });
    animation.current = movement;
    setIsGliding(true);
    const land = () => {
      if (animation.current === movement) setIsGliding(false);
    };
    movement.finished.then(land, land); // rejected when the user scrolls or leaves, which cancels the animation
  });
  const last = keys.at(-1);
  useLayoutEffect(() => {
    if (last !== undefined) glide(last);
  }, [last]);

  useEffect(() => {
    const box = scroller.current;
    if (!isGliding || !isActive || !box) return;
    const stop = () => animation.current?.cancel();
    box.addEventListener('wheel', stop, { passive: true });
    return () => {
      box.removeEventListener('wheel', stop);
      stop();
    };
  }, [isGliding, isActive, scroller]);
  return isGliding;
}
