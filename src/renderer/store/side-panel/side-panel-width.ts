import { clampLeftSidebarWidth } from '../sidebar/left-sidebar-slice';

// The panel keeps its share of the window, not its pixels: it grows and shrinks with the window.

export const SIDE_PANEL_DEFAULT_VIEWPORT_FRACTION = 1 / 3;
export const SIDE_PANEL_WIDTH_MIN = 240;
export const CHAT_COLUMN_MIN_PX = 400;
/** The panel's width while the window's width is not known. */
const SIDE_PANEL_FALLBACK_WIDTH = 384;

/** Returns the width that conversation and panel share. */
function availableWidth(leftSidebarWidth: number) {
  return Math.max(0, window.innerWidth - clampLeftSidebarWidth(leftSidebarWidth));
}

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
