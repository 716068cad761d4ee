import type { CSSProperties } from 'react';
import {
  collapseDelay,
  type FanState,
  GROW_MS,
  MORPH_IN_MS,
  MORPH_OUT_MS,
  morphBackDelay,
  spawnDelay,
  spawnSpan,
} from './fan-out';
import type { Arrival } from './use-arrivals';

const OVERLAP = -8;
/** The margin that cancels the orb's width: the orb lies under the next one, or under the badge. */
const PARKED = -28;

const slide = (delay: number) =>
  ['transform', 'margin-left'].map((what) => `${what} ${GROW_MS}ms cubic-bezier(0.22, 1, 0.36, 1) ${delay}ms`).join();
const fade = (duration: number, delay = 0) => `opacity ${duration}ms ease-out ${delay}ms`;

interface OrbPlace {
  /** The orb's index in the row. */
  position: number;
  /** The orb's index among the hidden orbs. Null for one that is always shown. */
  rank: number | null;
  hiddenCount: number;
  arrival: Arrival | undefined;
  fan: FanState;
}

/** Returns the styles for an orb's place and its way there, and for its status dot, which shows only while it rests. */
export function orbLook({ position, rank, hiddenCount, arrival, fan }: OrbPlace): {
  orb: CSSProperties;
  dot: CSSProperties;
} {
  const look = rank === null ? shownOrb(arrival) : hiddenOrb(rank, hiddenCount, fan);
  const marginLeft = look.isParked ? PARKED : OVERLAP;
  return {
    orb: {
      marginLeft: position === 0 ? 0 : marginLeft,
      transform: look.isParked ? 'translateX(20px)' : undefined,
      opacity: look.isInvisible ? 0 : 1,
      transition: look.transition,
    },
    dot: { visibility: look.showsDot ? 'visible' : 'hidden', transition: `visibility 0s ${look.dotDelay}ms` },
  };
}

interface Look {
  isParked: boolean;
  isInvisible: boolean;
  transition: string;
  showsDot: boolean;
  dotDelay: number;
}

function shownOrb(arrival: Arrival | undefined): Look {
  if (!arrival) return { isParked: false, isInvisible: false, transition: 'none', showsDot: true, dotDelay: 0 };
  const { order, total, isParked, fades } = arrival;
  const delay = spawnDelay(order, total);
  return {
    isParked: isParked && !fades,
    isInvisible: isParked,
    transition: isParked ? 'none' : fades ? fade(MORPH_IN_MS, delay) : slide(delay),
    showsDot: !isParked,
    dotDelay: isParked ? 0 : delay + GROW_MS,
  };
}

function hiddenOrb(rank: number, count: number, { phase, departed, collapseFrom }: FanState): Look {
  const isExpanded = phase === 'expanding' || phase === 'open';
  const homeward = collapseDelay(rank, collapseFrom, count) + morphBackDelay(collapseFrom, count);
  if (rank === count - 1) {
    // The last orb and the badge replace each other.
    return {
      isParked: phase === 'folded' || phase === 'expanding',
      isInvisible: !isExpanded,
      transition: phase === 'expanding' ? fade(MORPH_IN_MS, spawnSpan(count)) : fade(MORPH_OUT_MS),
      showsDot: isExpanded,
      dotDelay: isExpanded ? spawnSpan(count) + MORPH_IN_MS : 0,
    };
  }
  const outward = rank < departed ? 0 : spawnDelay(rank, count);
  const atRest = `transform ${GROW_MS}ms ease-out, margin-left ${GROW_MS}ms ease-out`;
  return {
    isParked: !isExpanded,
    isInvisible: phase === 'folded',
    transition: phase === 'expanding' ? slide(outward) : phase === 'collapsing' ? slide(homeward) : atRest,
    showsDot: isExpanded,
    dotDelay: isExpanded ? outward + GROW_MS : phase === 'collapsing' && rank < collapseFrom ? homeward : 0,
  };
}

/** Returns the style of the badge. It changes its place only while that can't be seen. */
export function badgeLook({ phase }: FanState, hiddenCount: number): CSSProperties {
  const isGhost = hiddenCount === 0;
  return {
    marginLeft: isGhost || phase === 'open' || phase === 'collapsing' ? PARKED : OVERLAP,
    opacity: isGhost || phase === 'expanding' || phase === 'open' ? 0 : 1,
    transition: phase === 'expanding' ? fade(MORPH_IN_MS, spawnSpan(hiddenCount)) : fade(MORPH_OUT_MS),
  };
}
