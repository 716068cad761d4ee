/**
 * Returns a function that takes the chunks of a stream. It calls `onRecord` with each complete record, without the byte
 * that ends it.
 */
export function splitRecords(end: number, onRecord: (record: Buffer) => void): (chunk: Buffer) => void {
  let pieces: Buffer[] = [];
  return (chunk) => {
    let from = 0;
    for (let at = chunk.indexOf(end); at >= 0; at = chunk.indexOf(end, from)) {
      const record = Buffer.concat([...pieces, chunk.subarray(from, at)]);
      pieces = [];
      from = at + 1;
      onRecord(record);
    }
    if (from < chunk.length) pieces.push(chunk.subarray(from));
  };
}
