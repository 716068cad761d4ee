import { Duplex } from 'node:stream';

/** One end of a connection. What is written here is read at the other end. */
class End extends Duplex {
  other: End | null = null;
  #goOn: (() => void) | null = null;

  override _read() {
    this.#goOn?.();
    this.#goOn = null;
  }

  override _write(chunk: Uint8Array, _encoding: string, done: () => void) {
    const { other } = this;
    if (!other || other.destroyed || other.push(chunk)) done();
    else other.#goOn = done;
  }

  override _final(done: () => void) {
    this.other?.push(null);
    done();
  }

  override _destroy(error: Error | null, done: (error: Error | null) => void) {
    this._read(); // releases a write of the other end that waits for this one to read
    this.other?.push(null);
    done(error);
  }
}

/** Returns both ends of a connection within this process, which doesn't depend on the system's speed. */
export function openWire(): [Duplex, Duplex] {
  const ends: [End, End] = [new End(), new End()];
  ends[0].other = ends[1];
  ends[1].other = ends[0];
  return ends;
}
