/** The distance of tab stops, in columns. */
const TAB_SIZE = 4;

/** Letters that may be wider than one column. */
const WIDE = /[\t\u1100-\uffff]/;

/** Returns the width of a line of code in columns. A letter takes one, and a wide one two. */
export function columnsOf(line: string): number {
  if (!WIDE.test(line)) return line.length;
  let columns = 0;
  for (let index = 0; index < line.length; index++) columns += widthAt(line, index, columns);
  return columns;
}

/** The place in a line that is nearest to a column. */
export function offsetAtColumn(line: string, column: number): number {
  let columns = 0;
  for (let index = 0; index < line.length; index++) {
    const width = widthAt(line, index, columns);
    if (columns + width / 2 > column) return isLowHalf(line.charCodeAt(index)) ? index - 1 : index;
    columns += width;
  }
  return line.length;
}

function widthAt(line: string, index: number, columns: number): number {
  const code = line.charCodeAt(index);
  if (code === 9) return TAB_SIZE - (columns % TAB_SIZE);
  return code < 0x1100 || isHighHalf(code) || isLowHalf(code) ? 1 : 2;
}

/** Whether a code unit is the first or second half of a character that takes two. */
const isHighHalf = (code: number) => code >= 0xd800 && code < 0xdc00;
const isLowHalf = (code: number) => code >= 0xdc00 && code < 0xe000;

/** The text below text areas grows in steps of this many letters, since each new size is laid out and painted again. */
const WIDTH_STEP = 8;
/** Text areas grow in larger steps, since they lay out their whole text each time. */
const AREA_WIDTH_STEP = 100;

/**
 * Returns the width of a text whose longest line has this many columns, and of what is `blank` beside that line, both in
 * pixels. The width of the text areas above it is in letters.
 */
export function sheetWidths(columns: number, { letterWidth, width }: { letterWidth: number; width: number }) {
  const textWidth = roundUp(columns + 2, WIDTH_STEP) * letterWidth;
  const blank = textWidth - columns * letterWidth;
  return { textWidth, blank, areaColumns: roundUp(Math.max(textWidth, width) / letterWidth, AREA_WIDTH_STEP) };
}

const roundUp = (value: number, step: number) => Math.ceil(value / step) * step;
