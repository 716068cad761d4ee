// @ts-check
/**
 * The application's menu in a page. Its shortcuts are taken from the page at any time. Its bar opens when Alt is pressed
 * and released alone; from then on keys and changes of the focus are kept from the page, which notices nothing of it.
 *
 * @param {import('../shell').BridgePort} port
 * @param {string} style
 */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function serveMenu(port, style) {
  /** @type {import('../chromium/messages').PageMenu} */
  let menu = { menus: [], shortcuts: [] };
  port.on('shell:menu', (next) => {
    menu = /** @type {typeof menu} */ (next);
  });

  /** @type {ReturnType<typeof openMenuBar> | null} */
  let bar = null;
  /** The focus is the menu's, or just moves between it and the page. */
  let hasFocus = false;
  const open = () => {
    hasFocus = true;
    bar = openMenuBar(menu.menus, style, choose, close);
  };
  const close = () => {
    bar?.close();
    bar = null;
    hasFocus = false;
  };
  /** @param {number} id */
  const choose = (id) => {
    close(); // first: an item may be about what has the focus in the page
    port.send('shell:menu', id);
  };

  /**
   * Set while Alt is down and nothing else has happened. The system keeps its own shortcuts to itself: of Alt+F8 only
   * Alt shows here. What they do to the window tells them apart, and that they take longer.
   *
   * @type {{ since: number, place: string } | null}
   */
  let altAlone = null;
  const LONGEST_TAP_MS = 500;
  const notAlone = () => {
    altAlone = null;
  };
  /** Keys that the page did not see go down: their release is none of its business either. */
  const taken = new Set();
  const take = (/** @type {KeyboardEvent} */ event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const keyDown = (/** @type {KeyboardEvent} */ event) => {
    if (!event.isTrusted) return;
    const name = nameOfKey(event);
    const shortcut = menu.shortcuts.find(([shortcut]) => shortcut === name);
    const isAltAlone = event.key === 'Alt' && !event.ctrlKey && !event.metaKey && !event.shiftKey;
    if (!event.repeat) altAlone = isAltAlone && !bar ? { since: event.timeStamp, place: placeOfWindow() } : null;
    if (!shortcut && !bar) return;
    take(event);
    taken.add(event.code);
    if (event.repeat && shortcut) return;
    if (shortcut) choose(shortcut[1]);
    else if (event.key === 'Escape' || event.key === 'Alt') close();
    else bar?.press(event.key);
  };
  const keyUp = (/** @type {KeyboardEvent} */ event) => {
    if (taken.delete(event.code)) take(event);
    const tap = altAlone;
    notAlone();
    if (event.key !== 'Alt' || !tap || menu.menus.length === 0) return;
    if (event.timeStamp - tap.since > LONGEST_TAP_MS || tap.place !== placeOfWindow()) return;
    event.preventDefault(); // the browser has a menu, too
    open();
  };
  addEventListener('keydown', keyDown, { capture: true });
  addEventListener('keyup', keyUp, { capture: true });
  for (const type of ['pointerdown', 'wheel']) addEventListener(type, notAlone, { capture: true, passive: true });

  for (const type of ['focus', 'blur', 'focusin', 'focusout']) {
    const keepFromPage = (/** @type {Event} */ event) => {
      if (hasFocus && event.target !== window) event.stopImmediatePropagation();
    };
    addEventListener(type, keepFromPage, { capture: true });
  }
  // Alt may have been a part of what took the focus away, as Alt+Tab does.
  addEventListener('blur', () => {
    notAlone();
    taken.clear();
    close();
  });
}
