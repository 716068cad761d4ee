/** What the window's tabs show, which the window's own store knows. */
interface ShownThreads {
  /** Those whose feeds stay loaded. */
  pinned(): string[];
  /** The one that the user is looking at; null while the window has no focus. */
  visible(): string | null;
}

let shownThreads: ShownThreads = { pinned: () => [], visible: () => null };

export function bindShownThreads(reader: ShownThreads) {
  shownThreads = reader;
}

export function pinnedThreadIds() {
  return shownThreads.pinned();
}

export function visibleThreadId() {
  return shownThreads.visible();
}
