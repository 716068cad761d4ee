import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { createKeptNames } from '../../components/ui/kept-names';

const PART_ROWS = 20;

export interface FoldPart<Row> {
  /** For React: it stays while any of its rows does. */
  name: number;
  rows: readonly Row[];
}

/**
 * Makes a function that cuts rows into parts of some twenty, of which the browser skips those out of view. They begin at
 * certain calls, whatever comes in above or below.
 */
export function createFoldParts<Row extends { tc: ToolCallInfo }>(): (rows: readonly Row[]) => FoldPart<Row>[] {
  const [nameRows, nameParts] = [createKeptNames<string>(), createKeptNames<number>()];
  return (rows) => {
    const names = nameRows(rows.map(({ tc }) => [tc.toolUseId]));
    const parts: { names: number[]; rows: Row[] }[] = [];
    for (const [index, row] of rows.entries()) {
      const name = names[index] as number;
      const last = parts.at(-1);
      if (last && name % PART_ROWS !== 0) {
        last.names.push(name);
        last.rows.push(row);
      } else parts.push({ names: [name], rows: [row] });
    }
    const partNames = nameParts(parts.map((part) => part.names));
    return parts.map((part, index) => ({ name: partNames[index] as number, rows: part.rows }));
  };
}
