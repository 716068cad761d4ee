import { useState } from 'react';

/** Added to the computed width of a tab, it gives that of its chip. */
export const PER_TAB_PADDING = 20;
const MIN_TAB_WIDTH = 28;
const MAX_TAB_WIDTH = 128;

interface TabOverflowOptions {
  tabCount: number;
  /** This tab always shows. -1: none does for sure. */
  selectedIndex: number;
  containerWidth: number;
  /** What else the container has to hold. */
  reservedWidth?: number;
  maxTabWidth?: number;
}

/** The tabs that show, and how wide each is without its padding. */
interface TabOverflow {
  startIndex: number;
  endIndex: number;
  tabWidth: number;
}

/**
 * Makes tabs narrower, and shows some of them once they are as narrow as they get. Where the pointer has picked or closed
 * one they stay put until it leaves: the next tab is then under it, with the button that closes that one.
 */
export function useTabOverflow(options: TabOverflowOptions) {
  const { containerWidth } = options;
  const [held, setHeld] = useState<(Omit<TabOverflow, 'endIndex'> & { containerWidth: number }) | null>(null);
  const next = tabOverflow(options);
  // In another width they have moved anyway.
  const isHeld = held?.containerWidth === containerWidth;
  const { startIndex, endIndex, tabWidth } = isHeld ? keepPlaces(held, next, options) : next;
  const hold = (width = tabWidth) => setHeld({ startIndex, tabWidth: width, containerWidth });
  return {
    startIndex,
    endIndex,
    tabWidth,
    /** To call when a press on a tab selects it. */
    holdTabs: () => hold(),
    /** To call when a press closes the tab of this index. */
    holdTabsWithout(index: number) {
      const left = endIndex - startIndex - 1;
      const isAtEnd = index === endIndex - 1 && left > 0;
      // What ended under the pointer is gone, so the others reach as far.
      hold(isAtEnd ? tabWidth + (tabWidth + PER_TAB_PADDING) / left : tabWidth);
    },
    /** To call when the pointer leaves. */
    releaseTabs: () => setHeld(null),
  };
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

function keepPlaces(
  held: Omit<TabOverflow, 'endIndex'>,
  next: TabOverflow,
  { tabCount, selectedIndex }: TabOverflowOptions,
): TabOverflow {
  const shown = next.endIndex - next.startIndex;
  const startIndex = Math.min(held.startIndex, tabCount - shown);
  const isInView = selectedIndex < 0 || (startIndex <= selectedIndex && selectedIndex < startIndex + shown);
  const tabWidth = Math.min(held.tabWidth, next.tabWidth);
  return isInView ? { startIndex, endIndex: startIndex + shown, tabWidth } : { ...next, tabWidth };
}
