import { clampLeftSidebarWidth, LEFT_SIDEBAR_RESIZER_GAP_PX } from '../sidebar/left-sidebar-slice';

// The panel keeps its share of the window, not its pixels: it grows and shrinks with the window.

export const SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION = 1 / 3;
export const SIDE_PANEL_WIDTH_MIN = 240;
/** What a wider panel leaves to the conversation. */
const CHAT_COLUMN_MIN_PX = 400;
/** Where the conversation would be narrower than this, sidebar or panel gives way. */
export const NARROWEST_CHAT_PX = 320;
/** The panel's width while the window's width is not known. */
const SIDE_PANEL_FALLBACK_WIDTH = 384;

/** Whether a sidebar of this width fits into the window together with conversation and panel. */
export function hasRoomForBoth(leftSidebarWidth: number): boolean {
  const windowWidth = globalThis.innerWidth || Number.POSITIVE_INFINITY; // not known in a window that has no size yet
  const others = NARROWEST_CHAT_PX + SIDE_PANEL_WIDTH_MIN + 2 * LEFT_SIDEBAR_RESIZER_GAP_PX;
  return clampLeftSidebarWidth(leftSidebarWidth) + others <= windowWidth;
}

/** Returns the width that conversation and panel share. It leaves room for the sidebar, also while that is hidden. */
const availableWidth = (leftSidebarWidth: number) =>
  Math.max(0, (globalThis.innerWidth || 0) - clampLeftSidebarWidth(leftSidebarWidth));

export function sidePanelMaxWidth(leftSidebarWidth: number): number {
  const available = availableWidth(leftSidebarWidth);
  return available === 0 ? SIDE_PANEL_FALLBACK_WIDTH : Math.max(SIDE_PANEL_WIDTH_MIN, available - CHAT_COLUMN_MIN_PX);
}

function clampWidth(px: number, leftSidebarWidth: number) {
  return Math.min(Math.max(Math.round(px), SIDE_PANEL_WIDTH_MIN), sidePanelMaxWidth(leftSidebarWidth));
}

export function resolveSidePanelWidth(fraction: number, leftSidebarWidth: number): number {
  const available = availableWidth(leftSidebarWidth);
  return available === 0 ? SIDE_PANEL_FALLBACK_WIDTH : clampWidth(available * fraction, leftSidebarWidth);
}

export function fractionFromPx(px: number, leftSidebarWidth: number): number {
  const available = availableWidth(leftSidebarWidth);
  return available === 0 ? SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION : clampWidth(px, leftSidebarWidth) / available;
}
