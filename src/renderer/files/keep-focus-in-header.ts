import { flushSync } from 'react-dom';

/**
 * Shows another path in the side panel. If the user pressed a key for that, and the focused element is gone then, the
 * focus moves to the new header: to the button that they have pressed, if that is there.
 */
export function goOnInHeader(navigate: () => void, isByKeys = isOnButton()) {
  const { activeElement: pressed } = document;
  const panel = pressed?.closest('[data-side-panel]');
  if (!panel || !isByKeys) return navigate();
  flushSync(navigate);
  if (pressed?.checkVisibility()) return;
  const buttons = [...panel.querySelectorAll<HTMLElement>('[data-path-header] button:enabled')];
  const shown = buttons.filter((button) => button.checkVisibility());
  const label = pressed?.ariaLabel ?? 'Back';
  (shown.find(({ ariaLabel }) => ariaLabel === label) ?? shown[0])?.focus();
}

/** A click on one leaves the keys to the composer. */
const isOnButton = () => document.activeElement?.matches('button:focus-visible') ?? false;
