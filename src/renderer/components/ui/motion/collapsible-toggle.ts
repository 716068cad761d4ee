export const COLLAPSIBLE_TOGGLE_EVENT = 'vorn:collapsible-toggle';

/**
 * Tells the scrolling parts around a card that its user opens or closes it. Call it in the click handler of the header,
 * before the new height is drawn, so that the header can be kept where it is.
 */
export function announceCollapsibleToggle(element: Element) {
  element.dispatchEvent(new CustomEvent(COLLAPSIBLE_TOGGLE_EVENT, { bubbles: true }));
}
