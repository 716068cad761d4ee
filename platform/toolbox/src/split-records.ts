/**
 * Takes chunks as a stream delivers them and hands over each whole record, without the byte that ends it. `onRecord` can
 * answer another byte, which then ends the records that follow.
 */
export function splitRecords(firstEnd: number, onRecord: (record: Buffer) => unknown): (chunk: Buffer) => void {
  let end = firstEnd;
  let pieces: Buffer[] = [];
  return (chunk) => {
    let from = 0;
    for (let at = chunk.indexOf(end); at >= 0; at = chunk.indexOf(end, from)) {
      pieces.push(chunk.subarray(from, at));
      from = at + 1;
      const record = pieces.length === 1 ? (pieces[0] as Buffer) : Buffer.concat(pieces);
      pieces = [];
      const answer = onRecord(record);
      if (typeof answer === 'number') end = answer;
    }
    if (from < chunk.length) pieces.push(chunk.subarray(from));
  };
}
