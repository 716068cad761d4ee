/** The lines of a UTF-8 text that arrives in pieces, which may end anywhere, even within a character. */
export async function* readLines(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let unfinished = '';
  for await (const chunk of chunks) {
    const lines = (unfinished + decoder.decode(chunk, { stream: true })).split('\n');
    unfinished = lines.pop() ?? '';
    yield* lines;
  }
  unfinished += decoder.decode();
  if (unfinished) yield unfinished;
}
