/** In letters. */
const TAB_SIZE = 4;

/** Letters that may be wider than one column. */
const WIDE = /[\t\u1100-\uffff]/;

/** About as many letters wide as a line of code is. */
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

/** Of a character that takes two code units. */
const isHighHalf = (code: number) => code >= 0xd800 && code < 0xdc00;
const isLowHalf = (code: number) => code >= 0xdc00 && code < 0xe000;

/** In letters. What lies below text areas grows in steps, since a new size is laid out and painted anew. */
const WIDTH_STEP = 8;
/** Text areas grow in larger ones: they lay out their whole text then. */
const AREA_WIDTH_STEP = 100;

/** How wide lines are drawn of which the longest has so many columns, and the text areas above them, in letters. */
export function sheetWidths(columns: number, { letterWidth, width }: { letterWidth: number; width: number }) {
  const textWidth = roundUp(columns + 2, WIDTH_STEP) * letterWidth;
  return { textWidth, areaColumns: roundUp(Math.max(textWidth, width) / letterWidth, AREA_WIDTH_STEP) };
}

const roundUp = (value: number, step: number) => Math.ceil(value / step) * step;
