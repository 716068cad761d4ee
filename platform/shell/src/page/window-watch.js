// @ts-check
/**
 * Reports what happens to a page's window, and keeps the page on its document.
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

  // A frame of the page that takes the focus blurs the page, not the window.
  const reportFocus = () => report('shell:focus', document.hasFocus());
  addEventListener('focus', reportFocus);
  addEventListener('blur', reportFocus);
  reportFocus();

  // No event tells of a moved window.
  let lastPlace = placeOfWindow();
  setInterval(() => {
    const now = placeOfWindow();
    if (now !== lastPlace) report('shell:bounds');
    lastPlace = now;
  }, 250);

  // What a browser does with keys that neither the shell nor the page wants: find, save, print, reload, close a tab,
  // clear its history. Editing and zoom keys keep their effect.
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
  addEventListener('contextmenu', (event) => event.preventDefault());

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

  // Loads by the shell raise no such event.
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
