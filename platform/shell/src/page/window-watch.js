// @ts-check
/**
 * Reports events of a page's window, and keeps the page from loading another document.
 *
 * @param {import('../shell').BridgePort} port
 */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function watchWindow(port) {
  /**
   * @template {keyof import('../chromium/messages').PageReports} C
   * @param {C} channel
   * @param {import('../chromium/messages').PageReports[C]} args
   */
  const report = (channel, ...args) => port.send(channel, ...args);

  // `blur` also occurs when a frame of the page takes the focus. The window then still has it.
  const reportFocus = () => report('shell:focus', document.hasFocus());
  addEventListener('focus', reportFocus);
  addEventListener('blur', reportFocus);
  reportFocus();

  // There is no event for a moved window.
  let lastPlace = placeOfWindow();
  setInterval(() => {
    const now = placeOfWindow();
    if (now !== lastPlace) report('shell:bounds');
    lastPlace = now;
  }, 250);

  // The browser's own shortcuts, which would do something unwanted: find, save, print, reload, close a tab, or clear
  // the history. Shortcuts for editing and zoom are not listed, so they still work.
  const command = navigator.platform.startsWith('Mac') ? 'Meta' : 'Ctrl';
  const browserKeys = new Set([
    ...[...'DEFGHJLNOPRSTUW'].map((letter) => `${command}+Key${letter}`),
    ...[...'BCGIJMNOPRTW'].map((letter) => `${command}+Shift+Key${letter}`),
    ...['F3', 'F4', 'F5', 'Shift+Delete'].map((key) => `${command}+${key}`),
    ...['F1', 'F3', 'F5', 'F7', 'F12', 'Shift+F3', 'Shift+F5', 'Shift+Escape', 'Alt+Shift+KeyP'],
  ]);
  addEventListener('keydown', (event) => {
    if (browserKeys.has(nameOfKey(event))) event.preventDefault();
  });
  // Heard before the page, whose menus and dialogs keep their presses from everything else.
  addEventListener('contextmenu', (event) => event.preventDefault(), { capture: true });

  const takeMouseNavigation = (/** @type {MouseEvent} */ event) => {
    if (event.button !== 3 && event.button !== 4) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type === 'mouseup') report('shell:mouse-navigation', event.button === 3 ? 'back' : 'forward');
  };
  for (const type of /** @type {const} */ (['mousedown', 'mouseup', 'auxclick'])) {
    addEventListener(type, takeMouseNavigation, { capture: true });
  }

  const takeNewWindowLink = (/** @type {MouseEvent} */ event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement && node.href !== '');
    if (event.defaultPrevented || !(link instanceof HTMLAnchorElement) || event.button > 1) return;
    const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!wantsWindow && (link.target === '' || link.target === '_self')) return;
    event.preventDefault();
    report('shell:window-open', link.href);
  };
  addEventListener('click', takeNewWindowLink);
  addEventListener('auxclick', takeNewWindowLink);

  // This event doesn't occur for loads that the shell starts.
  navigation.addEventListener('navigate', (event) => {
    const { url, sameDocument } = event.destination;
    if (event.navigationType === 'reload' || sameDocument || !event.cancelable || event.downloadRequest !== null)
      return;
    event.preventDefault();
    event.stopImmediatePropagation();
    report('shell:navigation', url);
  });
}

function placeOfWindow() {
  return [screenX, screenY, outerWidth, outerHeight].join();
}
