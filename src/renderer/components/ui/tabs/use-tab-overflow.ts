import type { RefObject } from 'react';
import { useWidth } from '../use-width';

/** A tab's chip is wider than the computed width by this. */
export const PER_TAB_PADDING = 20;
const MIN_TAB_WIDTH = 28;
const MAX_TAB_WIDTH = 128;

interface TabOverflowOptions {
  tabCount: number;
  /** The tab that must be visible. -1 for none. */
  selectedIndex: number;
  containerWidth: number;
  /** The width that other parts of the container need. */
  reservedWidth?: number;
  maxTabWidth?: number;
}

/** The visible tabs, and the width of each without its padding. */
interface TabOverflow {
  startIndex: number;
  endIndex: number;
  tabWidth: number;
}

/** Makes tabs narrower when there are many, and hides some once the others can't get narrower. */
export function useTabOverflow(
  container: RefObject<HTMLElement | null>,
  options: Omit<TabOverflowOptions, 'containerWidth'>,
) {
  return tabOverflow({ ...options, containerWidth: useWidth(container) });
}

export function tabOverflow({
  tabCount,
  selectedIndex,
  containerWidth,
  reservedWidth = 0,
  maxTabWidth = MAX_TAB_WIDTH,
}: TabOverflowOptions): TabOverflow {
  const room = containerWidth - reservedWidth;
  const widthOf = (count: number) => calcTabWidth(room, count, maxTabWidth);
  if (tabCount <= 1 || widthOf(tabCount) > MIN_TAB_WIDTH) {
    return { startIndex: 0, endIndex: tabCount, tabWidth: widthOf(tabCount) };
  }
  const shown = Math.min(calcVisibleTabCount(room), tabCount);
  const startIndex = Math.max(selectedIndex - shown + 1, 0);
  return { startIndex, endIndex: startIndex + shown, tabWidth: widthOf(shown) };
}

function calcTabWidth(room: number, tabCount: number, maxTabWidth: number) {
  const count = Math.max(tabCount, 1);
  return Math.min(Math.max((room - PER_TAB_PADDING * count) / count, MIN_TAB_WIDTH), maxTabWidth);
}

function calcVisibleTabCount(room: number) {
  return Math.max(Math.floor(room / (MIN_TAB_WIDTH + PER_TAB_PADDING)), 1);
}
