/** The lines of a UTF-8 text that arrives in pieces, which may end anywhere, even within a character. */
export async function* readLines(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let line = '';
  for await (const chunk of chunks) {
    // Only what is new is searched: a line can be megabytes long.
    const [end, ...next] = decoder.decode(chunk, { stream: true }).split('\n');
    line += end;
    for (const start of next) {
      yield line;
      line = start;
    }
  }
  line += decoder.decode();
  if (line) yield line;
}
