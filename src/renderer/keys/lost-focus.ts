import { isField } from './focused';

/** If an element disappears, or gets the focus, within this time after a shortcut or a click, the user has caused that. */
const DOING_MS = 1000;

type Kind = 'button' | 'field';

/** The control that the user is using with the keyboard. */
let atHand: { element: Element; kind: Kind } | null = null;
let lost: Kind | null = null;
/** Whether the user is in the middle of a draft. */
let isDrafting = false;
/** When the user last pressed a shortcut, clicked, or came back to the window. */
let actedAt = Number.NEGATIVE_INFINITY;

/**
 * Returns what has disappeared, was hidden or was disabled while the user was using it: a button, or a field in which
 * they were writing. Their next keys may still be meant for that, and for nothing else. Null after Tab, a click or their
 * return to the window, or once they work elsewhere.
 */
export function lostFocus(): Kind | null {
  notice();
  return lost;
}

/**
 * Call this when the place of a draft goes by itself, and another one comes up. Whoever was writing has then lost their
 * field, although the draft is kept.
 */
export function loseDraft() {
  if (isDrafting) lost = 'field';
}

/** Begins to follow the focus, until the window closes. */
export function followFocus() {
  addEventListener('keydown', onPress, { capture: true });
  addEventListener('input', (event) => onInput(event as InputEvent), { capture: true });
  addEventListener('pointerdown', onPointer, { capture: true });
  addEventListener('focus', onReturn);
  addEventListener('focusin', onFocus, { capture: true });
  addEventListener('focusout', ({ target }) => queueMicrotask(() => onLeft(target)), { capture: true });
}

function onPress(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey, timeStamp } = event;
  notice();
  const isShortcut = (ctrlKey || metaKey || altKey) && !event.getModifierState('AltGraph');
  actedAt = isShortcut || key === 'Escape' ? timeStamp : Number.NEGATIVE_INFINITY;
  const [target] = event.composedPath();
  if (key === 'Tab' || (lost === 'button' && key !== 'Enter' && kindOf(target))) lost = null;
  atHand = placeOf(target);
  // Enter ends the use of a field. If it only adds a new line, the input event that follows at once shows that.
  if (key === 'Escape' || (key === 'Enter' && atHand?.kind === 'field')) atHand = null;
  if (isShortcut || key === 'Escape' || key === 'Enter') isDrafting = false;
}

function onInput({ target, inputType }: InputEvent) {
  // A field that Enter has sent off is emptied, which is no sign that the user goes on writing there.
  if (!inputType?.startsWith('delete')) {
    atHand = placeOf(target);
    isDrafting = isInDraft(target);
  }
  lost = null;
  actedAt = Number.NEGATIVE_INFINITY;
}

function onPointer({ timeStamp }: PointerEvent) {
  lost = null;
  isDrafting = false;
  actedAt = timeStamp;
}

/** Somebody who comes back to the window looks at it first. A notification may have led them to another page. */
function onReturn() {
  actedAt = performance.now();
  notice();
  lost = null;
}

function onFocus({ target }: FocusEvent) {
  notice();
  if (hasJustActed()) lost = null;
  isDrafting = false;
  // Somebody who clicks a button won't continue with keys there.
  atHand = target instanceof Element && target.matches(':focus-visible') ? placeOf(target) : null;
}

/** An element that is removed from the page loses the focus first. It may be added again at once. */
function onLeft(element: EventTarget | null) {
  if (atHand?.element !== element) return;
  notice();
  const isWindowLeft = document.activeElement === element;
  if (!isWindowLeft) atHand = null;
}

function notice() {
  if (!atHand || isUsable(atHand.element)) return;
  if (!hasJustActed()) lost = atHand.kind;
  atHand = null;
}

/** Whether the user has just pressed a shortcut, clicked, or come back: what happens now is then what they wanted. */
export const hasJustActed = () => performance.now() - actedAt < DOING_MS;

const isUsable = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true }) && !element.matches(':disabled, [inert] *');

function placeOf(target: EventTarget | null | undefined): typeof atHand {
  const kind = kindOf(target);
  // Composers and prompts replace each other, and keep as a draft what was begun there.
  return kind && !(kind === 'field' && isInDraft(target)) ? { element: target as Element, kind } : null;
}

const isInDraft = (target: EventTarget | null | undefined) =>
  target instanceof Element && target.closest('[data-draft]') !== null;

function kindOf(target: EventTarget | null | undefined): Kind | null {
  if (!(target instanceof HTMLElement)) return null;
  if (isField(target)) return 'field';
  return target.tabIndex >= 0 || target.matches('button') ? 'button' : null;
}
