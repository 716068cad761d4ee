// What a browser does by itself, and this application does otherwise.

/** Copies texts without their looks, and lets nothing that is dropped beside a target take the place of the page. */
export function replaceBrowserDefaults() {
  // On the window, since texts that hold formulas are put in order further in, and later.
  addEventListener('copy', copyAsPlainText);
  addEventListener('dragover', refuseDrop);
  addEventListener('drop', refuseDrop);
}

function copyAsPlainText(event: ClipboardEvent) {
  const text = getSelection()?.toString();
  if (event.defaultPrevented || !event.clipboardData || !text) return;
  event.preventDefault();
  event.clipboardData.setData('text/plain', text);
}

function refuseDrop(event: DragEvent) {
  const isTextForField = isField(event.target) && !event.dataTransfer?.types.includes('Files');
  if (!isTextForField) event.preventDefault();
}

const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
