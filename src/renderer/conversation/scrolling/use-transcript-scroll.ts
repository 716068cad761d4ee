import { type RowKey, rowIndexOfContent } from '@vorn/client-core/transcript/row-keys';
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
  /** The rows that are painted. */
  keys: readonly RowKey[];
  /** Hears of every scroll, and of what moves the view by hand. */
  onScroll(): void;
  onUserInput(): void;
}

/** The last message can be scrolled up to here. */
export const STICKY_TOP_PX = 8;
/** Whoever goes further up than this no longer follows; whoever comes nearer to the end than that follows again. */
const UNSTICK_PX = 12;
const RESTICK_PX = 40;
const AT_END_PX = 0.5;
const BUTTON_SHOWS_PX = 24;
const BUTTON_GOES_PX = 8;
const HOLD_MS = 800;
const HOLD_STILL_MS = 50;

/** How far from its end each thread was left. */
const distances = new Map<string, number>();

interface Hold {
  header: Element;
  top: number;
  until: number;
}

const distanceFromEnd = ({ scrollHeight, clientHeight, scrollTop }: Element) => scrollHeight - clientHeight - scrollTop;

/**
 * Keeps still what the user reads while the transcript changes around it. At offsets above 0 the browser's scroll anchoring
 * does that by itself for all that changes above the view.
 *
 * - Whoever is at the end follows what the agent writes.
 * - A card that is opened or closed keeps its header in place, if need be with blank space under the content.
 * - The last message can always be scrolled to the top, however short the answer is.
 */
export function useTranscriptScroll(
  { scroller, content, lastTurn, spacer }: TranscriptElements,
  { threadId, isActive, keys, onScroll, onUserInput }: TranscriptScrollOptions,
) {
  const [canScrollDown, setCanScrollDown] = useState(false);
  const isFollowing = useRef(true);
  /** A distance for which the content has been too short so far. */
  const pendingDistance = useRef<number>(null);
  const hold = useRef<Hold>(null);
  /** Blank space that a hold has added. */
  const heldSpace = useRef(0);
  /** The place after the last scroll. */
  const latest = useRef({ top: 0, distance: 0 });
  const latestPaint = useRef<{ first: RowKey | undefined; height: number }>({ first: undefined, height: 0 });

  /** The offset that is asked for may lie beyond either end. */
  function scrollTo(top: number) {
    const box = scroller.current;
    if (!box) return;
    box.scrollTop = top;
    latest.current = { top: box.scrollTop, distance: distanceFromEnd(box) };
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
    scroller.current?.style.removeProperty('overflow-anchor');
    isFollowing.current = scroller.current !== null && distanceFromEnd(scroller.current) <= AT_END_PX;
  }

  /** Puts the held header back to where it was clicked. */
  function keepHeld() {
    const [held, blank] = [hold.current, spacer.current];
    if (!held || !scroller.current || !blank) return;
    if (!held.header.isConnected || performance.now() >= held.until) return releaseHold();
    const moved = () => held.header.getBoundingClientRect().top - held.top;
    if (Math.abs(moved()) < 0.05) return;
    scrollTo(scroller.current.scrollTop + moved());
    const missing = moved();
    if (missing <= 0.5) return;
    // The content ends too early for that.
    heldSpace.current += missing;
    blank.style.height = `${Number.parseFloat(blank.style.height || '0') + missing}px`;
    scrollTo(scroller.current.scrollTop + missing);
  }

  const scrollToBottom = () => {
    releaseHold();
    heldSpace.current = 0;
    pendingDistance.current = null;
    isFollowing.current = true;
    updateSpacer();
    scrollTo(scroller.current?.scrollHeight ?? 0);
  };

  /** The content or the view has another size. */
  const settle = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    keepHeld();
    updateSpacer();
    const pending = pendingDistance.current;
    const range = box.scrollHeight - box.clientHeight;
    if (!hold.current && pending !== null && range >= pending) {
      pendingDistance.current = null;
      scrollTo(range - pending);
    }
    if (!hold.current && isFollowing.current && distanceFromEnd(box) > 0.05) scrollTo(box.scrollHeight);
    latest.current.distance = distanceFromEnd(box);
    latestPaint.current.height = box.scrollHeight;
    updateButton();
  });

  const noticeScroll = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    const distance = distanceFromEnd(box);
    const before = latest.current;
    // Only who moves the view changes both: what comes in above or below changes one of them.
    const goesUp = box.scrollTop < before.top - 1 && distance > before.distance + 1;
    const goesDown = box.scrollTop > before.top + 1 && distance < before.distance - 1;
    latest.current = { top: box.scrollTop, distance };
    distances.set(threadId, Math.max(0, distance));
    if (!hold.current) {
      if (goesUp && distance > UNSTICK_PX) isFollowing.current = false;
      if (distance <= AT_END_PX || (goesDown && distance < RESTICK_PX)) isFollowing.current = true;
    }
    if (heldSpace.current > 0) updateSpacer();
    updateButton();
    onScroll();
  });

  const takeHold = useEffectEvent((header: Element) => {
    const until = performance.now() + (prefersReducedMotion() ? HOLD_STILL_MS : HOLD_MS);
    hold.current = { header, top: header.getBoundingClientRect().top, until };
    isFollowing.current = false;
    pendingDistance.current = null;
    scroller.current?.style.setProperty('overflow-anchor', 'none');
    const keepOn = () => {
      keepHeld();
      if (hold.current) requestAnimationFrame(keepOn);
    };
    requestAnimationFrame(keepOn);
  });

  const noticeUser = useEffectEvent(() => {
    pendingDistance.current = null;
    releaseHold();
    onUserInput();
  });

  const restore = useEffectEvent(() => {
    const box = scroller.current;
    if (!box) return;
    heldSpace.current = 0;
    updateSpacer();
    const saved = distances.get(threadId) ?? 0;
    const range = box.scrollHeight - box.clientHeight;
    isFollowing.current = saved < RESTICK_PX;
    pendingDistance.current = saved > range ? saved : null;
    scrollTo(isFollowing.current ? box.scrollHeight : range - saved);
  });

  useLayoutEffect(() => {
    if (isActive) restore();
  }, [isActive]);

  // At the very top the browser anchors nothing.
  useLayoutEffect(() => {
    const box = scroller.current;
    const { first, height } = latestPaint.current;
    if (!box) return;
    latestPaint.current = { first: keys[0], height: box.scrollHeight };
    if (first === undefined || first === keys[0] || box.scrollTop >= 1 || rowIndexOfContent(keys, first) < 0) return;
    if (!isFollowing.current) box.scrollTop += box.scrollHeight - height;
  }, [keys, scroller]);

  useEffect(() => {
    const [box, inside] = [scroller.current, content.current];
    if (!isActive || !box || !inside) return;
    const sizes = new ResizeObserver(settle);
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
      box.style.removeProperty('overflow-anchor');
      hold.current = null;
    };
  }, [isActive, scroller, content]);

  return { canScrollDown, scrollToBottom };
}
