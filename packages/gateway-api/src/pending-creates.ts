/**
 * A new thread is on screen, and can be written to, before the gateway has heard of it. Calls that name the thread
 * wait here until the request that creates it has settled.
 */
export interface Gate {
  opened: Promise<void>;
  open(): void;
}

const pendingCreates = new Map<string, Gate>();

/** Lets calls that name this id wait until the returned function is called. */
export function beginPendingCreate(id: string): () => void {
  const gate = createGate();
  pendingCreates.set(id, gate);
  return () => {
    if (pendingCreates.get(id) === gate) pendingCreates.delete(id);
    gate.open();
  };
}

export function isPendingCreate(id: string) {
  return pendingCreates.has(id);
}

export async function holdForPendingCreates(path: string) {
  // The list is copied, to leave out creations that begin meanwhile: one of them may be the caller's own.
  for (const [id, gate] of [...pendingCreates]) {
    if (path.includes(id)) await gate.opened;
  }
}

/** Lets every waiting call go on, as at sign-out. */
export function resetPendingCreates() {
  const gates = [...pendingCreates.values()];
  pendingCreates.clear();
  for (const gate of gates) gate.open();
}

export function createGate(): Gate {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { opened, open };
}
