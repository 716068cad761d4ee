import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { createKeptNames } from '../../../components/ui/kept-names';
import { cutIntoParts } from '../../../components/ui/row-parts';

/**
 * Makes a function that cuts the rows of a fold into parts. The name of a part is its React key, which stays while any
 * of its rows is left.
 */
export function createFoldParts<Row extends { tc: ToolCallInfo }>() {
  const [nameRows, nameParts] = [createKeptNames<string>(), createKeptNames<number>()];
  return (rows: readonly Row[]) => {
    const names = nameRows(rows.map(({ tc }) => [tc.toolUseId]));
    const parts = cutIntoParts(rows.map((row, index) => ({ row, name: names[index] as number })));
    const partNames = nameParts(parts.map((part) => part.map(({ name }) => name)));
    return parts.map((part, index) => ({ name: partNames[index] as number, rows: part.map(({ row }) => row) }));
  };
}
