/** Whether the user writes somewhere, and not in a field that is hidden by now. */
export function isWriting(): boolean {
  const focused = document.activeElement;
  const isField = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea'));
  return isField && focused.checkVisibility();
}

/** False also where there is no page. */
export const isWritingInPanel = () =>
  Boolean(globalThis.document?.activeElement?.closest('[data-side-panel]')) && isWriting();

/** Pages and panels have the focus only for lack of something better, and what lies in a card only after a click. */
export const isNothingFocused = () =>
  document.activeElement?.matches('body, main, [data-side-panel], [data-card] [tabindex="-1"]:not(button)') ?? true;
