export const COLLAPSIBLE_TOGGLE_EVENT = 'vorn:collapsible-toggle';

/**
 * Tells whoever scrolls the card that its user opens or closes it. To call from the click on its header, before the new
 * height is drawn, so that the header can be held where it is.
 */
export function announceCollapsibleToggle(element: Element) {
  element.dispatchEvent(new CustomEvent(COLLAPSIBLE_TOGGLE_EVENT, { bubbles: true }));
}
