import { useState } from 'react';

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

/**
 * Makes tabs narrower when there are many, and hides some once the others can't get narrower. After the pointer has
 * selected or closed a tab, the others keep their places until it leaves: when closing several tabs, the next close
 * button is then under the pointer.
 */
export function useTabOverflow(options: TabOverflowOptions) {
  const { containerWidth } = options;
  const [held, setHeld] = useState<(Omit<TabOverflow, 'endIndex'> & { containerWidth: number }) | null>(null);
  const next = tabOverflow(options);
  // If the container's width has changed, they have moved anyway.
  const isHeld = held?.containerWidth === containerWidth;
  const { startIndex, endIndex, tabWidth } = isHeld ? keepPlaces(held, next, options) : next;
  const hold = (width = tabWidth) => setHeld({ startIndex, tabWidth: width, containerWidth });
  return {
    startIndex,
    endIndex,
    tabWidth,
    /** Call this when a press selects a tab. */
    holdTabs: () => hold(),
    /** Call this when a press closes the tab with this index. */
    holdTabsWithout(index: number) {
      const left = endIndex - startIndex - 1;
      const isAtEnd = index === endIndex - 1 && left > 0;
      // The last tab was closed, so the others grow until they end at the same place.
      hold(isAtEnd ? tabWidth + (tabWidth + PER_TAB_PADDING) / left : tabWidth);
    },
    /** Call this when the pointer leaves the tabs. */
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
