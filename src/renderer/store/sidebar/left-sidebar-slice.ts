import type { AppSlice } from '../app-state';

export const LEFT_SIDEBAR_WIDTH_MIN = 260;
export const LEFT_SIDEBAR_WIDTH_MAX = 390;
export const LEFT_SIDEBAR_DEFAULT_WIDTH = 300;
/** The width of the handle between the sidebar and the content. */
export const LEFT_SIDEBAR_RESIZER_GAP_PX = 6;

/** The width of the buttons that stay over the window's top edge while the sidebar is collapsed. */
export const COLLAPSED_LEFT_WIDTH_PX = 76;

export interface LeftSidebarSlice {
  /** In pixels. Clamp it when reading, since an older version with other limits may have saved it. */
  leftSidebarWidth: number;
  leftSidebarCollapsed: boolean;
  setLeftSidebarWidth(px: number): void;
  setLeftSidebarCollapsed(collapsed: boolean): void;
}

export function clampLeftSidebarWidth(px: number) {
  return Math.min(Math.max(Math.round(px), LEFT_SIDEBAR_WIDTH_MIN), LEFT_SIDEBAR_WIDTH_MAX);
}

export const createLeftSidebarSlice: AppSlice<LeftSidebarSlice> = (set, get) => ({
  leftSidebarWidth: LEFT_SIDEBAR_DEFAULT_WIDTH,
  leftSidebarCollapsed: false,
  setLeftSidebarWidth(px) {
    const leftSidebarWidth = clampLeftSidebarWidth(px);
    if (leftSidebarWidth !== get().leftSidebarWidth) set({ leftSidebarWidth });
  },
  setLeftSidebarCollapsed(collapsed) {
    const { leftSidebarCollapsed, latestColumn } = get();
    if (collapsed === leftSidebarCollapsed && (collapsed || latestColumn === 'sidebar')) return;
    set({ leftSidebarCollapsed: collapsed, ...(!collapsed && { latestColumn: 'sidebar' }) });
  },
});
