import { Duplex } from 'node:stream';

/** One end of a wire: what is written here is read at the other. */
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
    this._read(); // nothing that the other end writes has to wait any more
    this.other?.push(null);
    done(error);
  }
}

/** A connection within this process: nothing on it waits for the system. */
export function openWire(): [Duplex, Duplex] {
  const ends: [End, End] = [new End(), new End()];
  ends[0].other = ends[1];
  ends[1].other = ends[0];
  return ends;
}
