/** The threads in the window's tabs, as the window's own store knows them. */
interface ShownThreads {
  /** Returns the threads whose feeds stay loaded. */
  pinned(): string[];
  /** Returns the thread that the user is looking at, or null while the window has no focus. */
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
