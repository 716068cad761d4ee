import { addRun, type DiffPart, type DiffRun } from './diff-sections';
import { AFRESH } from './highlighting';

interface PatchSections {
  parts: DiffPart[];
  /** The lines of each side that the patch holds. */
  oldText: string;
  newText: string;
}

const HUNK = /^@@ -(\d+)(?:,(\d+))? \+(\d+)(?:,(\d+))? @@/;

const KINDS = new Map<string | undefined, DiffRun['kind']>([
  [' ', 'same'],
  [undefined, 'same'], // an empty line whose leading space was lost
  ['-', 'removed'],
  ['+', 'added'],
]);

/** Returns what a unified patch shows. Null for a text that is no patch, or that changes no lines. */
export function patchSections(patch: string): PatchSections | null {
  const lines = patch.split('\n');
  if (lines.at(-1) === '') lines.pop();
  const parts: DiffPart[] = [];
  const [oldLines, newLines]: [string[], string[]] = [[], []];
  let isHeader = true;
  let shownTo = 1;

  for (let at = 0; at < lines.length; ) {
    const line = lines[at++] as string;
    const hunk = HUNK.exec(line);
    if (!hunk) {
      // When a symbolic link replaces a file, the text holds two patches: one removes the file, and the other adds the link.
      if (line.startsWith('diff ')) [isHeader, shownTo] = [true, 1];
      else if (!isHeader || line.startsWith('@@')) return null;
      continue;
    }
    isHeader = false;
    let [oldNumber, oldLeft] = range(hunk[1], hunk[2]);
    let [newNumber, newLeft] = range(hunk[3], hunk[4]);
    if (newNumber > shownTo) parts.push({ line: newLines.length, hidden: newNumber - shownTo });
    for (const side of [oldLines, newLines]) side.push(AFRESH);

    while (oldLeft + newLeft > 0) {
      const kind = KINDS.get(lines[at]?.[0]);
      const [isOld, isNew] = [kind !== 'added', kind !== 'removed'];
      const room = Math.min(isOld ? oldLeft : newLeft, isNew ? newLeft : oldLeft);
      let count = 0;
      for (; count < room && at < lines.length && KINDS.get(lines[at]?.[0]) === kind; at++, count++) {
        const text = (lines[at] as string).slice(1);
        if (isOld) oldLines.push(text);
        if (isNew) newLines.push(text);
      }
      if (!kind || count === 0) return null;
      const side = isNew ? newLines : oldLines;
      addRun(parts, kind, side, [side.length - count, side.length], isNew ? newNumber : oldNumber);
      if (isOld) [oldNumber, oldLeft] = [oldNumber + count, oldLeft - count];
      if (isNew) [newNumber, newLeft] = [newNumber + count, newLeft - count];
      if (lines[at]?.startsWith('\\')) {
        endWithoutBreak(parts);
        at++;
      }
    }
    shownTo = newNumber;
  }
  return parts.length > 0 ? { parts, oldText: oldLines.join('\n'), newText: newLines.join('\n') } : null;
}

/** Returns the first line of a side and their number. A side without lines names the line before it. */
function range(start: string | undefined, count = '1'): [number: number, count: number] {
  return [Number(start) + (Number(count) === 0 ? 1 : 0), Number(count)];
}

function endWithoutBreak(parts: readonly DiffPart[]) {
  const section = parts.at(-1);
  const run = section && 'runs' in section && section.runs.at(-1);
  if (!run) return;
  run.isUnended = true;
  section.rowCount++;
}
