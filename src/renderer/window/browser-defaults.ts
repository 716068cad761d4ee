import { dropStrayClicks } from '../components/ui/clicks/double-clicks';
import { isField } from '../keys/focused';

/**
 * Replaces three defaults of the browser: text is copied without its formatting, a file that is dropped outside a drop
 * target doesn't open in place of the page, and a double click doesn't act on two elements.
 */
export function replaceBrowserDefaults() {
  dropStrayClicks();
  // Listens on the window: handlers of texts with formulas lie further in and must come first.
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
