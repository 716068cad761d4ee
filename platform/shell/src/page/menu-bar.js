// @ts-check
/** @import { PageMenu, PageMenuItem } from '../chromium/messages' */
/** @import { StandardItem } from '../menu' */

/**
 * Draws the menu over the top of the page and moves the focus there. In its closed shadow root, the styles of page and
 * menu don't affect each other.
 *
 * @param {PageMenu['menus']} menus
 * @param {string} style
 * @param {(id: number) => void} choose
 * @param {() => void} leave called for a click elsewhere
 */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function openMenuBar(menus, style, choose, leave) {
  const impossible = impossibleItems();
  let current = 0;
  let unfolded = false;

  const entries = menus.map(({ title, items }, index) => {
    const list = element('div', { className: 'list', role: 'menu', ariaLabel: title }, ...items.map(drawItem));
    const button = element('button', { role: 'menuitem', ariaHasPopup: 'menu' }, title);
    button.onclick = () => show(index, index !== current || !unfolded);
    button.onpointerenter = () => {
      if (unfolded) show(index, true);
    };
    return { title, button, list, node: element('div', { className: 'menu', role: 'none' }, button, list) };
  });
  const bar = element('div', { className: 'bar', role: 'menubar' }, ...entries.map(({ node }) => node));
  // A modal dialog lies above those of the page, and returns the focus when it closes.
  const dialog = element('dialog', { ariaLabel: 'Application menu' }, bar);
  dialog.onclick = (event) => {
    event.stopPropagation();
    if (event.target === dialog) leave();
  };

  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'closed' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style);
  root.adoptedStyleSheets = [sheet];
  root.append(dialog);
  document.documentElement.append(host);
  dialog.showModal();
  show(0, false);

  /** @param {PageMenuItem | 'separator'} item */
  function drawItem(item) {
    if (item === 'separator') return element('hr', {});
    const keys = element('span', { className: 'keys', ariaHidden: 'true' }, item.keys);
    const ariaKeyShortcuts = item.keys.replace('Ctrl', 'Control');
    const button = element('button', { role: 'menuitem', ariaKeyShortcuts }, item.label, keys);
    button.disabled = item.standard !== undefined && impossible.has(item.standard);
    button.onclick = () => choose(item.id);
    button.onpointermove = () => button.focus();
    return button;
  }

  /**
   * @param {number} index
   * @param {boolean} unfold
   */
  function show(index, unfold) {
    current = (index + entries.length) % entries.length;
    unfolded = unfold;
    entries.forEach(({ button, list }, at) => {
      list.hidden = !unfold || at !== current;
      button.ariaExpanded = String(!list.hidden);
    });
    entries[current]?.button.focus();
  }

  /** @param {1 | -1} step */
  function move(step) {
    if (!unfolded) show(current, true);
    const items = itemsOfList();
    const from = items.indexOf(/** @type {HTMLElement} */ (root.activeElement));
    items.at(from === -1 && step === -1 ? -1 : (from + step) % items.length)?.focus();
  }

  /** @param {string} letter */
  function jump(letter) {
    const begins = (/** @type {string | null} */ label) => label?.toLowerCase().startsWith(letter.toLowerCase());
    if (unfolded) {
      const items = itemsOfList();
      const next = items.indexOf(/** @type {HTMLElement} */ (root.activeElement)) + 1;
      [...items.slice(next), ...items.slice(0, next)].find((item) => begins(item.textContent))?.focus();
    } else {
      const index = entries.findIndex(({ title }) => begins(title));
      if (index === -1) return;
      show(index, true);
      move(1);
    }
  }

  function itemsOfList() {
    return [
      .../** @type {NodeListOf<HTMLElement>} */ (entries[current]?.list.querySelectorAll('button:enabled') ?? []),
    ];
  }

  return {
    /** @param {string} key */
    press(key) {
      if (key === 'ArrowDown') move(1);
      else if (key === 'ArrowUp') move(-1);
      else if (key === 'ArrowRight' || key === 'ArrowLeft') {
        const wasUnfolded = unfolded;
        show(current + (key === 'ArrowRight' ? 1 : -1), unfolded);
        if (wasUnfolded) move(1);
      } else if (key === 'Enter' || key === ' ') {
        const { activeElement } = root;
        if (activeElement === entries[current]?.button) move(1);
        else if (activeElement instanceof HTMLElement) activeElement.click();
      } else if (key.length === 1) jump(key);
    },
    close() {
      dialog.close();
      host.remove();
    },
  };
}

/**
 * @template {keyof HTMLElementTagNameMap} Tag
 * @param {Tag} tag
 * @param {Partial<HTMLElementTagNameMap[Tag]>} properties
 * @param {(Node | string)[]} children
 */
function element(tag, properties, ...children) {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...children);
  return made;
}

/** Returns the items that don't apply to the element with the focus. */
function impossibleItems() {
  let field = document.activeElement;
  while (field?.shadowRoot?.activeElement) field = field.shadowRoot.activeElement;
  /** @type {Set<StandardItem>} */
  const impossible = new Set();
  const writable = field?.matches(':read-write');
  const selected =
    field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
      ? field.selectionStart !== field.selectionEnd
      : getSelection()?.isCollapsed === false;
  if (!writable) for (const item of /** @type {const} */ (['undo', 'redo', 'cut', 'paste'])) impossible.add(item);
  if (!selected) for (const item of /** @type {const} */ (['cut', 'copy'])) impossible.add(item);
  return impossible;
}
