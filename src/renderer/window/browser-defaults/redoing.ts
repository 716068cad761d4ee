import { edit } from '../../composer/editor/follow-draft';

/** What stood in each text area before people began to undo. */
const undone = new WeakMap<EventTarget, string>();
/** The text area that redoing has just emptied. */
let emptied: EventTarget | null = null;

/**
 * Chromium 156 can't redo what was written after a text area had been emptied, as by sending a message. So all of that
 * comes back at once.
 */
export function redoAll() {
  addEventListener('input', noteText, { capture: true });
  addEventListener('beforeinput', redo, { capture: true });
}

function noteText(event: Event) {
  const { target: text } = event;
  if (!(event instanceof InputEvent && text instanceof HTMLTextAreaElement)) return;
  if (!event.inputType.startsWith('history')) undone.delete(text);
  emptied = event.inputType === 'historyRedo' && !text.value ? text : null;
}

function redo(event: InputEvent) {
  const text = event.target as HTMLTextAreaElement;
  if (event.inputType === 'historyUndo' && !undone.has(text)) undone.set(text, text.value);
  if (event.inputType !== 'historyRedo' || text !== emptied || text !== document.activeElement) return;
  if (edit(text, { start: 0, end: 0, text: undone.get(text) ?? '' })) event.preventDefault();
}
