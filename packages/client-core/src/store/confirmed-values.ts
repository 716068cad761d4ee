interface Edited<Value> {
  /** What the service last said. */
  confirmed: Value;
  confirmedBy: number;
  shown: Value;
  newest: number;
  /** The newest edit has no answer yet. */
  isAwaited: boolean;
  open: number;
}

/**
 * Values that change on the screen before the service has agreed. When it refuses, the screen goes back to what the
 * service last confirmed, which is not what stood there before the edit if an earlier one is still on its way.
 */
export class ConfirmedValues<Value> {
  private readonly edits = new Map<string, Edited<Value>>();

  /**
   * Shows `to`, and later whatever else turns out to be the truth. Fails as `send` does; that answers the value which
   * the service now has, or nothing when `receive` has been given it.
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

  /** For a value that the service sends by itself: answers what to show, which is the user's own while it is awaited. */
  receive(key: string, value: Value): Value {
    const edited = this.edits.get(key);
    if (!edited) return value;
    edited.confirmed = value;
    return edited.isAwaited ? edited.shown : value;
  }
}
