export type OutputChannel = 'stdout' | 'stderr';

const MOST_KEPT = 128 * 1024;

/** Keeps the end of a command's output. Both streams stay in the order in which they arrive. */
export class OutputRing {
  readonly #segments: { channel: OutputChannel; text: string }[] = [];
  readonly #bytes = { stdout: 0, stderr: 0 };
  #length = 0;
  #truncated = false;

  add(channel: OutputChannel, text: string, bytes: number) {
    this.#bytes[channel] += bytes;
    this.#length += text.length;
    const last = this.#segments.at(-1);
    if (last?.channel === channel) last.text += text;
    else if (text) this.#segments.push({ channel, text });
    // Not trimmed for each small piece, since trimming copies the whole text.
    if (this.#length > 2 * MOST_KEPT) this.#trim();
  }

  toRecord() {
    this.#trim();
    return {
      segments: this.#segments,
      stdout_total_bytes: this.#bytes.stdout,
      stderr_total_bytes: this.#bytes.stderr,
      truncated: this.#truncated,
    };
  }

  #trim() {
    let gone = 0;
    for (const segment of this.#segments) {
      if (this.#length <= MOST_KEPT) break;
      const rest = segment.text.slice(this.#length - MOST_KEPT).replace(/^[\udc00-\udfff]/, ''); // no half characters
      this.#length -= segment.text.length - rest.length;
      this.#truncated = true;
      if (rest) segment.text = rest;
      else gone++;
    }
    this.#segments.splice(0, gone);
  }
}
