import { isField } from './focused';

/** What vanishes, or gets the focus, so soon after a shortcut or a click does so by the user's doing. */
const DOING_MS = 1000;

type Kind = 'button' | 'field';

/** Where the keyboard is. */
let atHand: { element: Element; kind: Kind } | null = null;
let lost: Kind | null = null;
let askedAt = Number.NEGATIVE_INFINITY;

/**
 * What vanished, was hidden or was disabled under the user's hands: a button, or a field in which they wrote. They may
 * go on with it, and their keys are for nothing else. Null again after Tab or a click, or once they work elsewhere.
 */
export function lostFocus(): Kind | null {
  notice();
  return lost;
}

/** For as long as the window lives. */
export function followFocus() {
  addEventListener('keydown', onPress, { capture: true });
  addEventListener('input', ({ target }) => goOnIn(target), { capture: true });
  addEventListener('pointerdown', onPointer, { capture: true });
  addEventListener('focusin', onFocus, { capture: true });
  addEventListener('focusout', ({ target }) => queueMicrotask(() => onLeft(target)), { capture: true });
}

function onPress(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, timeStamp } = event;
  notice();
  if (key === 'Tab') lost = null;
  const isShortcut = (ctrlKey || metaKey) && !event.getModifierState('AltGraph');
  askedAt = isShortcut || key === 'Escape' ? timeStamp : Number.NEGATIVE_INFINITY;
  atHand = placeOf(event.composedPath()[0]);
  // Whoever ends a text by Enter is done with its field. If it was a new line, the text tells so at once.
  if (key === 'Escape' || (key === 'Enter' && atHand?.kind === 'field')) atHand = null;
}

function goOnIn(field: EventTarget | null) {
  atHand = placeOf(field);
  lost = null;
  askedAt = Number.NEGATIVE_INFINITY;
}

function onPointer({ timeStamp }: PointerEvent) {
  lost = null;
  askedAt = timeStamp;
}

function onFocus({ target }: FocusEvent) {
  notice();
  if (isAsked()) lost = null;
  // Whoever clicks a button doesn't go on with it by keys.
  atHand = target instanceof Element && target.matches(':focus-visible') ? placeOf(target) : null;
}

/** An element that is taken out of the page loses the focus before it goes, and may come back at once. */
function onLeft(element: EventTarget | null) {
  if (atHand?.element !== element) return;
  notice();
  const isWindowLeft = document.activeElement === element;
  if (!isWindowLeft) atHand = null;
}

function notice() {
  if (!atHand || isUsable(atHand.element)) return;
  if (!isAsked()) lost = atHand.kind;
  atHand = null;
}

const isAsked = () => performance.now() - askedAt < DOING_MS;

const isUsable = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true }) && !element.matches(':disabled, [inert] *');

function placeOf(element: EventTarget | null | undefined): typeof atHand {
  if (!(element instanceof HTMLElement)) return null;
  // A prompt and the composer take each other's place, and what is written there goes on in the draft.
  if (isField(element)) return element.closest('[data-footer]') ? null : { element, kind: 'field' };
  return element.tabIndex >= 0 || element.matches('button') ? { element, kind: 'button' } : null;
}
