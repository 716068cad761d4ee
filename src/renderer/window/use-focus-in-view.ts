import { type RefObject, useEffect } from 'react';
import { isNothingFocused } from '../keys/focused';
import { useStore } from '../store/app-store';

/**
 * When something comes into view and hides or removes what had the focus, the message in view gets it. Where there is
 * none, the page does, or the panel that covers it.
 */
export function useFocusInView(row: RefObject<HTMLElement | null>, isCovered: boolean) {
  const view = useStore((state) => state.appView);
  const isPanelOpen = useStore((state) => state.sidePanelOpen);
  const isSidebarCollapsed = useStore((state) => state.leftSidebarCollapsed);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may have hidden it
  useEffect(() => {
    if (hasFocusInView()) return;
    const place = isCovered ? '[data-side-panel]' : 'main';
    row.current?.querySelector<HTMLElement>(place)?.focus({ preventScroll: true });
    useStore.getState().requestChatComposerFocus();
  }, [row, isCovered, view, isPanelOpen, isSidebarCollapsed]);
}

function hasFocusInView() {
  const { activeElement: focused } = document;
  if (!focused || isNothingFocused()) return getSelection()?.isCollapsed === false; // a focus would end what is selected
  return focused.checkVisibility() && !focused.closest('[inert]');
}
