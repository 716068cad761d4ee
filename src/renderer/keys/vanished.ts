import { isField } from './focused';
import { tellIgnored } from './settled';

// A field or a button can vanish while somebody uses it with the keyboard. They may go on without looking up, and what
// comes up then must neither send nor allow anything.

type Control = 'field' | 'button';

/** The last key press on a control. Null once people have left it. */
let last: { press: KeyboardEvent; element: HTMLElement } | null = null;
let vanished: Control | null = null;
let hasIgnored = false;

/** Whether the user writes on in a field that has vanished. Their digits are then no answers. */
export const isInVanishedField = () => vanished === 'field';

/**
 * Returns whether the press is an Enter for what has vanished, and must do nothing. The second one in a row counts. Call
 * this for each press before anything acts on it.
 */
export function isForVanished(press: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey } = press;
  if (last && !isUsable(last.element) && !isDone(last)) vanished = kindOf(last.element);
  const isShortcut = (ctrlKey || metaKey || altKey) && !press.getModifierState('AltGraph');
  if (isShortcut || key === 'Tab' || key === 'Escape') {
    forget();
    return false;
  }
  const [target] = press.composedPath();
  last = target instanceof HTMLElement && kindOf(target) ? { press, element: target } : null;
  if (last && isSuccessor(last.element)) vanished = null;
  const isIgnored = vanished !== null && key === 'Enter' && !hasIgnored;
  if (isIgnored) tellIgnored(press, `the ${vanished} in use has vanished`);
  else if (vanished === 'button' || key === 'Enter') vanished = null;
  hasIgnored = isIgnored;
  return isIgnored;
}

/** Who clicks, or comes back to the window, looks at it. */
function forget() {
  last = null;
  vanished = null;
}

/** Begins to follow what the user does, until the window closes. */
export function followControls() {
  addEventListener('pointerdown', forget, { capture: true });
  addEventListener('focus', forget);
}

/**
 * Whether people go on there as before: at the next button of a list, or in a field in which Enter sends nothing, like
 * the composer while the agent waits.
 */
const isSuccessor = (element: HTMLElement) =>
  isField(element) ? !element.closest('[data-composer]:not([data-agent-waits]), [data-prompt]') : vanished === 'button';

const isUsable = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true }) && !element.matches(':disabled, [inert] *');

/** Whether people have sent or emptied the text, and don't go on there. */
const isDone = ({ press, element }: NonNullable<typeof last>) =>
  isField(element) &&
  ((press.key === 'Enter' && press.defaultPrevented) || ('value' in element && element.value === ''));

function kindOf(element: HTMLElement): Control | null {
  if (isField(element)) return 'field';
  return element.tabIndex >= 0 || element.matches('button') ? 'button' : null;
}
