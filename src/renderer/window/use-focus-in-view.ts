import { type RefObject, useEffect } from 'react';
import { isInView, isNothingFocused } from '../keys/focused';
import { useStore } from '../store/app-store';
import { useIsPanelShown, useIsSidebarShown } from '../store/navigation/columns-slice';

/**
 * Moves the focus to the composer when a view, panel or sidebar that opened or closed has hidden the focused element.
 * Where there is no composer, the page gets the focus, or the side panel that covers it.
 */
export function useFocusInView(row: RefObject<HTMLElement | null>, isCovered: boolean) {
  const view = useStore((state) => state.appView);
  const isPanelShown = useIsPanelShown();
  const isSidebarShown = useIsSidebarShown();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them may have hidden it
  useEffect(() => {
    if (hasFocusInView()) return useStore.getState().keepColumnOfWriter();
    const place = isCovered ? '[data-side-panel]' : 'main';
    row.current?.querySelector<HTMLElement>(place)?.focus({ preventScroll: true });
    useStore.getState().requestChatComposerFocus();
  }, [row, isCovered, view, isPanelShown, isSidebarShown]);
}

function hasFocusInView() {
  const { activeElement: focused } = document;
  if (!focused || isNothingFocused()) return getSelection()?.isCollapsed === false; // a new focus clears the selection
  return isInView(focused);
}
