import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { COLLAPSIBLE_TOGGLE_EVENT } from '../../components/ui/motion/collapsible-toggle';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';

/** What the view is made of, from top to bottom. */
export interface TranscriptElements {
  scroller: RefObject<HTMLDivElement | null>;
  content: RefObject<HTMLDivElement | null>;
  /** The last turn, if its message is there. */
  lastTurn: RefObject<HTMLElement | null>;
  /** Blank space under the content. */
  spacer: RefObject<HTMLDivElement | null>;
}

interface TranscriptScrollOptions {
  threadId: string;
  isActive: boolean;
  /** Hears of every scroll, and of what moves the view by hand. */
  onScroll(): void;
  onUserInput(): void;
}

/** The last message can be scrolled up to here. */
const STICKY_TOP_PX = 8;
/** Whoever comes nearer to the end than that follows again. */
const RESTICK_PX = 40;
const AT_END_PX = 0.5;
const BUTTON_SHOWS_PX = 24;
const BUTTON_GOES_PX = 8;
const HOLD_MS = 800;
const HOLD_STILL_MS = 50;
/** A turn of the wheel moves the view for so long. */
const WHEEL_MS = 300;

/** How far from its end each thread was left. */
const distances = new Map<string, number>();

interface Hold {
  header: Element;
  top: number;
  until: number;
}

const rangeOf = ({ scrollHeight, clientHeight }: Element) => scrollHeight - clientHeight;
const distanceFromEnd = (box: Element) => rangeOf(box) - box.scrollTop;

/**
 * Keeps still what the user reads while the transcript changes around it.
 *
 * - Whoever is at the end follows what the agent writes. Nothing else then moves the view, so that a move is the user's.
 * - Anywhere else, the browser's scroll anchoring makes up for all that changes above the view.
 * - A card that is opened or closed keeps its header in place, if need be with blank space under the content.
 * - The last message can always be scrolled to the top, however short the answer is.
 */
export function useTranscriptScroll(
  { scroller, content, lastTurn, spacer }: TranscriptElements,
  { threadId, isActive, onScroll, onUserInput }: TranscriptScrollOptions,
) {
  const [canScrollDown, setCanScrollDown] = useState(false);
  const isFollowing = useRef(true);
  /** A distance for which the content has been too short so far. */
  const pendingDistance = useRef<number>(null);
  const hold = useRef<Hold>(null);
  /** Blank space that a hold has added. */
  const heldSpace = useRef(0);
  const wheeledAt = useRef(Number.NEGATIVE_INFINITY);
  /** The view as it was last put or found. */
  const latest = useRef({ top: 0, distance: 0, height: 0 });

  function note(box: Element) {
    latest.current = { top: box.scrollTop, distance: distanceFromEnd(box), height: box.scrollHeight };
  }

  /** The offset that is asked for may lie beyond either end. */
  function scrollTo(box: Element, top: number) {
    box.scrollTop = top;
    note(box);
  }

  function follow(isOn: boolean) {
    isFollowing.current = isOn;
    if (isOn) pendingDistance.current = null;
    scroller.current?.style.setProperty('overflow-anchor', isOn || hold.current ? 'none' : 'auto');
  }

  function updateSpacer() {
    const [box, inside, blank] = [scroller.current, content.current, spacer.current];
    if (!box || !inside || !blank) return;
    const view = box.getBoundingClientRect();
    const { bottom } = inside.getBoundingClientRect();
    const turnHeight = lastTurn.current ? bottom - lastTurn.current.getBoundingClientRect().top : view.height;
    const reserve = Math.max(0, view.height - STICKY_TOP_PX - turnHeight);
    // What comes in fills the blank that was held.
    heldSpace.current = Math.max(0, Math.min(heldSpace.current, view.bottom - bottom - reserve));
    blank.style.height = `${(reserve + heldSpace.current).toFixed(2)}px`;
  }

  function updateButton() {
    const [box, inside] = [scroller.current, content.current];
    if (!box || !inside) return;
    const below = inside.getBoundingClientRect().bottom - box.getBoundingClientRect().bottom;
    setCanScrollDown((isShown) => below > (isShown ? BUTTON_GOES_PX : BUTTON_SHOWS_PX));
  }

  function releaseHold() {
    if (!hold.current) return;
    hold.current = null;
    follow(scroller.current !== null && distanceFromEnd(scroller.current) <= AT_END_PX);
  }

  /** Puts the held header back to where it was clicked. */
  function keepHeld() {
    const [held, box, blank] = [hold.current, scroller.current, spacer.current];
    if (!held || !box || !blank) return;
    if (!held.header.isConnected || performance.now() >= held.until) return releaseHold();
    const moved = () => held.header.getBoundingClientRect().top - held.top;
    if (Math.abs(moved()) < 0.05) return;
    scrollTo(box, box.scrollTop + moved());
    const missing = moved();
    if (missing <= 0.5) return;
    // The content ends too early for that.
    heldSpace.current += missing;
    blank.style.height = `${Number.parseFloat(blank.style.height || '0') + missing}px`;
    scrollTo(box, box.scrollTop + missing);
  }

  const scrollToBottom = () => {
    const box = scroller.current;
    if (!box) return;
    releaseHold();
    heldSpace.current = 0;
    updateSpacer();
    follow(true);
    scrollTo(box, box.scrollHeight);
  };

  /** The content or the view has another size. */
  const settle = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    keepHeld();
    updateSpacer();
    if (!hold.current) {
      const pending = pendingDistance.current;
      if (pending !== null && rangeOf(box) >= pending) {
        pendingDistance.current = null;
        scrollTo(box, rangeOf(box) - pending);
      }
      if (isFollowing.current) scrollTo(box, box.scrollHeight);
      else if (pendingDistance.current === null && distanceFromEnd(box) <= AT_END_PX) follow(true);
    }
    note(box);
    updateButton();
  });

  const noticeScroll = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    // At the very top the browser anchors nothing, so what came in there would push the text down.
    if (box.scrollTop < 1 && !isFollowing.current) box.scrollTop = 1;
    const before = latest.current;
    note(box);
    const { top, distance, height } = latest.current;
    distances.set(threadId, Math.max(0, distance));
    if (isFollowing.current) {
      // Content that shrinks and grows again moves the view up, too.
      const isByHand = height === before.height || performance.now() - wheeledAt.current < WHEEL_MS;
      if (top < before.top - 1 && distance > AT_END_PX && isByHand) follow(false);
    } else if (!hold.current && pendingDistance.current === null) {
      // What changes above or below the view changes only one of the two.
      const goesDown = top > before.top && distance < before.distance;
      if (distance <= AT_END_PX || (goesDown && distance < RESTICK_PX)) follow(true);
    }
    if (heldSpace.current > 0) updateSpacer();
    updateButton();
    onScroll();
  });

  const takeHold = useEffectEvent((header: Element) => {
    const until = performance.now() + (prefersReducedMotion() ? HOLD_STILL_MS : HOLD_MS);
    const isRunning = hold.current !== null;
    hold.current = { header, top: header.getBoundingClientRect().top, until };
    pendingDistance.current = null;
    follow(false);
    if (isRunning) return;
    requestAnimationFrame(function keepOn() {
      keepHeld();
      if (hold.current) requestAnimationFrame(keepOn);
    });
  });

  const noticeUser = useEffectEvent(() => {
    wheeledAt.current = performance.now();
    pendingDistance.current = null;
    releaseHold();
    onUserInput();
  });

  const restore = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    hold.current = null;
    heldSpace.current = 0;
    updateSpacer();
    const saved = distances.get(threadId) ?? 0;
    follow(saved < RESTICK_PX);
    if (saved > rangeOf(box)) pendingDistance.current = saved;
    scrollTo(box, isFollowing.current ? box.scrollHeight : rangeOf(box) - saved);
  });

  useLayoutEffect(() => {
    if (isActive) restore();
  }, [isActive]);

  useEffect(() => {
    const [box, inside] = [scroller.current, content.current];
    if (!isActive || !box || !inside) return;
    const sizes = new ResizeObserver(() => settle());
    sizes.observe(inside);
    sizes.observe(box);
    const onToggle = ({ target }: Event) => takeHold(target as Element);
    const onMove = () => noticeScroll();
    const onUser = () => noticeUser();
    box.addEventListener('scroll', onMove, { passive: true });
    box.addEventListener('wheel', onUser, { passive: true });
    box.addEventListener('touchmove', onUser, { passive: true });
    box.addEventListener(COLLAPSIBLE_TOGGLE_EVENT, onToggle);
    return () => {
      sizes.disconnect();
      box.removeEventListener('scroll', onMove);
      box.removeEventListener('wheel', onUser);
      box.removeEventListener('touchmove', onUser);
      box.removeEventListener(COLLAPSIBLE_TOGGLE_EVENT, onToggle);
      hold.current = null;
    };
  }, [isActive, scroller, content]);

  return { canScrollDown, scrollToBottom };
}
