import { isField } from './focused';
import { SETTLE_MS, timeOf } from './settled';

/** The last key press in a field, and when the focus left that field, or people typed on. */
let last: { press: KeyboardEvent; field: HTMLElement; leftAt: number } | null = null;
let isTyping = false;

/** Whether people type on for a field that has vanished. Without a pause of half a second, they have not looked up. */
export const isTypingOn = () => isTyping;

/** Call this for each press before anything acts on it. */
export function followTyping(press: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey } = press;
  const isShortcut = (ctrlKey || metaKey || altKey) && !press.getModifierState('AltGraph');
  const isForText = !isShortcut && key !== 'Tab' && key !== 'Escape';
  const [target] = press.composedPath();
  const field = target instanceof HTMLElement && isField(target) ? target : null;
  const isLate = last !== null && timeOf(press) - last.leftAt >= SETTLE_MS;
  isTyping = isForText && last !== null && !isLate && isLost(last) && (field === null || sendsByEnter(field));
  if (isTyping && last) last.leftAt = timeOf(press);
  else last = isForText && field ? { press, field, leftAt: Number.POSITIVE_INFINITY } : null;
}

/** Begins to follow where people type, until the window closes. */
export function followFields() {
  const forget = () => {
    last = null;
  };
  addEventListener('pointerdown', forget, { capture: true });
  addEventListener('focusout', (event) => {
    if (last && event.composedPath()[0] === last.field) last.leftAt = timeOf(event);
  });
}

const sendsByEnter = (field: Element) => field.matches('[data-composer]:not([data-agent-waits]) *, [data-prompt] *');

/** Whether the field has vanished with a text that people had begun, and neither sent nor deleted. */
const isLost = ({ press, field }: NonNullable<typeof last>) =>
  !press.defaultPrevented &&
  !('value' in field && field.value === '') &&
  !(field.checkVisibility({ visibilityProperty: true }) && !field.matches(':disabled, [inert] *'));
