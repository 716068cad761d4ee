import { columnsOf, offsetAtColumn } from '../../code/columns';
import type { LiveLayout } from './live-layout';
import type { SegmentAreas } from './segment-areas';

interface CaretKeysOptions {
  areas: SegmentAreas;
  layout: LiveLayout;
  /** Brings a place of the text into view. */
  reveal(offset: number): void;
}

const LINES_MOVED = new Map([
  ['ArrowUp', -1],
  ['ArrowDown', 1],
  ['PageUp', -20],
  ['PageDown', 20],
]);

/** Handles the keys that would stop at the edge of a text area. They go on in the next one, as if all were one text. */
export class CaretKeys {
  /** The column to which the caret returns after shorter lines, while it only goes up and down. */
  private held: { column: number; at: number } | null = null;

  constructor(private readonly options: CaretKeysOptions) {}

  /** Returns whether the key has been used. */
  press(event: KeyboardEvent): boolean {
    const { target: area, key, shiftKey, altKey, ctrlKey, metaKey } = event;
    const lines = LINES_MOVED.get(key);
    if (!lines) this.held = null;
    if (!(area instanceof HTMLTextAreaElement) || event.isComposing || shiftKey) return false;
    const isMac = desktopBridge.platform === 'darwin';
    const isPlain = !altKey && !ctrlKey && !metaKey;
    const isByWord = isMac ? altKey : ctrlKey;
    if (isMac ? metaKey : ctrlKey) {
      if (key === (isMac ? 'ArrowUp' : 'Home')) return this.goToEnd(0);
      if (key === (isMac ? 'ArrowDown' : 'End')) return this.goToEnd(-1);
    }
    if (area.selectionStart !== area.selectionEnd) return false;
    if (isPlain && lines) return this.moveLines(lines);
    if (key === 'Backspace') return !area.readOnly && this.join(-1);
    if (key === 'Delete') return !area.readOnly && this.join(1);
    if (isPlain || isByWord) {
      if (key === 'ArrowLeft') return this.cross(-1);
      if (key === 'ArrowRight') return this.cross(1);
    }
    return false;
  }

  private go(offset: number): true {
    const { areas, reveal } = this.options;
    areas.select({ start: offset, end: offset });
    reveal(offset);
    return true;
  }

  private goToEnd(index: 0 | -1): boolean {
    const { areas } = this.options;
    const segment = areas.segments.at(index);
    if (!segment) return false;
    const { start, end } = areas.rangeOf(segment);
    return this.go(index === 0 ? start : end);
  }

  /** Removes the line break beside the caret, even if the line behind it isn't on show. */
  private join(direction: -1 | 1): boolean {
    const { areas, reveal } = this.options;
    const { caret, atEdge } = this.place(direction);
    const from = direction < 0 ? caret - 1 : caret;
    // A line break at the very end can't be seen, so it stays.
    if (!atEdge || from < 0 || (direction > 0 && from >= areas.getText().length - 1)) return false;
    areas.replace(from, from + 1, '');
    reveal(from);
    return true;
  }

  private cross(direction: -1 | 1): boolean {
    const { areas } = this.options;
    const { atEdge, segment } = this.place(direction);
    const { segments } = areas;
    const next = segment && segments[segments.indexOf(segment) + direction];
    if (!atEdge || !next) return false;
    const { start, end } = areas.rangeOf(next);
    return this.go(direction < 0 ? end : start);
  }

  /** Moves the caret up or down. On the first and the last line it goes to the end of the text, as in any text area. */
  private moveLines(by: number): boolean {
    const { areas, layout } = this.options;
    const { start: caret } = areas.getSelection();
    const shown = areas.segments.flatMap(({ firstLine, lineCount }) => placesFrom(firstLine, lineCount));
    const from = shown.indexOf(layout.lineAt(caret));
    const to = Math.min(Math.max(from + by, 0), shown.length - 1);
    const [line, next] = [shown[from], shown[to]];
    if (line === undefined || next === undefined) return false;
    const text = areas.getText();
    const column = this.held?.at === caret ? this.held.column : columnsOf(text.slice(layout.lineStart(line), caret));
    const start = layout.lineStart(next);
    const end = text.indexOf('\n', start);
    const nextText = text.slice(start, end < 0 ? undefined : end);
    const edge = by < 0 ? 0 : nextText.length;
    const at = start + (line === next ? edge : offsetAtColumn(nextText, column));
    this.held = { column, at };
    return this.go(at);
  }

  private place(direction: -1 | 1) {
    const { areas, layout } = this.options;
    const { start: caret } = areas.getSelection();
    const segment = areas.segmentAt(layout.lineAt(caret));
    const range = segment && areas.rangeOf(segment);
    return { caret, segment, atEdge: caret === (direction < 0 ? range?.start : range?.end) };
  }
}

const placesFrom = (from: number, count: number) => Array.from({ length: count }, (_, index) => from + index);
