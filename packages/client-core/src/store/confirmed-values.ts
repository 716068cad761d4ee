interface Edited<Value> {
  /** What the service last said. */
  confirmed: Value;
  confirmedBy: number;
  shown: Value;
  newest: number;
  /** Whether the newest edit has no answer yet. */
  isAwaited: boolean;
  open: number;
}

/**
 * Values that show an edit before the service has confirmed it. When it refuses, the last confirmed value shows again.
 * That can differ from the value before the edit, which may come from an earlier edit that is still being sent.
 */
export class ConfirmedValues<Value> {
  private readonly edits = new Map<string, Edited<Value>>();

  /**
   * Shows `to` until the service has answered, then the value that it has confirmed. Rejects when `send` does. `send`
   * resolves to the value that the service now has, or to nothing when `receive` has already got it.
   */
  async edit(
    key: string,
    {
      from,
      to,
      show,
      send,
    }: { from: Value; to: Value; show: (value: Value) => void; send: () => Promise<Value | undefined> },
  ) {
    const edited = this.edits.get(key) ?? {
      confirmed: from,
      confirmedBy: 0,
      shown: to,
      newest: 0,
      isAwaited: true,
      open: 0,
    };
    this.edits.set(key, edited);
    const number = ++edited.newest;
    edited.open += 1;
    edited.shown = to;
    edited.isAwaited = true;
    show(to);
    try {
      const confirmed = await send();
      if (confirmed !== undefined && number > edited.confirmedBy)
        Object.assign(edited, { confirmed, confirmedBy: number });
    } finally {
      if (this.edits.get(key) === edited) {
        edited.open -= 1;
        if (edited.open === 0) this.edits.delete(key);
        if (number === edited.newest) edited.isAwaited = false;
        if (!edited.isAwaited) show(edited.confirmed);
      }
    }
  }

  /** Takes a value that the service has pushed. Returns the one to show: the user's own until its edit is answered. */
  receive(key: string, value: Value): Value {
    const edited = this.edits.get(key);
    if (!edited) return value;
    edited.confirmed = value;
    return edited.isAwaited ? edited.shown : value;
  }
}
