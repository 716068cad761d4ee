import { applyChanges, type Changes } from '@vorn/client-core/text/text-changes';
import type { TextBox } from '../../files/editor/typing-and-undo';
import type { TextSelection } from '../../store/files/editing/undo-history';
import type { GapSlice, LiveLayout, SegmentSlice } from './live-layout';

/** A text area, and the part of the text that it holds. */
interface Piece {
  area: HTMLTextAreaElement;
  start: number;
  end: number;
}

/**
 * The text areas of a diff, which are one text to the user. They come and go with edits and scrolling; the text and the
 * selection stay.
 */
export class SegmentAreas implements TextBox {
  /** Holds the text areas and what stands between them. */
  element!: HTMLElement;
  /**
   * The segment in which an input method is composing a word. Until that is finished, the text areas must stay as they
   * are.
   */
  composedSegment: SegmentSlice | undefined;
  private text: string;
  private pieces: readonly Piece[] = [];
  private selection: TextSelection = { start: 0, end: 0 };
  /** The selection must still be set in the text areas. */
  private isSelectionDue = false;
  /** The text areas match the latest text and slices. */
  private isPlaced = false;
  private hasTyped = false;

  constructor(private readonly layout: LiveLayout) {
    this.text = layout.getText();
  }

  /** Returns what ends it. */
  open(element: HTMLElement): () => void {
    this.element = element;
    const listening = new AbortController();
    // Captured, so that other listeners already find the new text.
    const options = { capture: true, signal: listening.signal };
    element.addEventListener('input', (event) => this.take(event), options);
    const onComposition = ({ type }: Event) => {
      this.getSelection();
      this.composedSegment = type === 'compositionstart' ? this.caretSegment : undefined;
    };
    element.addEventListener('compositionstart', onComposition, options);
    element.addEventListener('compositionend', onComposition, options);
    const unsubscribe = this.layout.subscribe(() => {
      this.getSelection();
      if (this.focused) this.isSelectionDue = true;
      this.isPlaced = false;
    });
    return () => {
      listening.abort();
      unsubscribe();
    };
  }

  getText = (): string => this.text;

  getSelection(): TextSelection {
    const { focused } = this;
    if (focused && !this.isSelectionDue) this.selection = selectionIn(focused);
    return this.selection;
  }

  select(selection: TextSelection) {
    const hasFocus = this.isSelectionDue || this.focused !== undefined;
    this.selection = selection;
    this.isSelectionDue = hasFocus;
    if (hasFocus && this.isPlaced) this.placeSelection();
  }

  change(changes: Changes) {
    if (changes.length === 0) return;
    this.text = applyChanges(this.text, changes);
    this.isPlaced = false;
  }

  /** Replaces a part of the text as if the user had typed it. */
  replace(start: number, end: number, text: string) {
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    this.isPlaced = false;
    this.select({ start: start + text.length, end: start + text.length });
    this.hasTyped = true;
    this.element.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }

  /** Shows the lines of a gap, and puts the caret before them. */
  expand({ key, startLine }: GapSlice) {
    const offset = this.layout.lineStart(startLine);
    this.selection = { start: offset, end: offset };
    this.isSelectionDue = true;
    this.layout.expand(key);
  }

  /** The line with the caret, while the text has the focus. */
  get caretLine(): number | undefined {
    const hasFocus = this.isSelectionDue || this.focused !== undefined;
    return hasFocus ? this.layout.lineAt(this.selection.start) : undefined;
  }

  /** The segment with the caret. Its text area must exist, even out of view. */
  get caretSegment(): SegmentSlice | undefined {
    if (this.composedSegment) return this.composedSegment;
    return this.caretLine === undefined ? undefined : this.segmentAt(this.caretLine);
  }

  /** Returns the segment that a line is in, or the nearest one above it. */
  segmentAt(line: number): SegmentSlice | undefined {
    const segments = this.segments;
    return segments.findLast(({ firstLine }) => firstLine <= line) ?? segments[0];
  }

  get segments(): SegmentSlice[] {
    return this.layout.getSlices().filter((slice) => slice.kind === 'segment');
  }

  rangeOf({ firstLine, lineCount }: SegmentSlice): TextSelection {
    const text = this.layout.getText();
    const end = text.indexOf('\n', this.layout.lineStart(firstLine + lineCount - 1));
    return { start: this.layout.lineStart(firstLine), end: end < 0 ? text.length : end };
  }

  textOf(segment: SegmentSlice): string {
    const { start, end } = this.rangeOf(segment);
    return this.layout.getText().slice(start, end);
  }

  /**
   * Called when the text areas of these segments have been rendered. Returns whether the user's typing has moved them,
   * so that the caret may be out of view.
   */
  place(segments: readonly SegmentSlice[]): boolean {
    if (this.composedSegment) return false;
    const areas = this.element.getElementsByTagName('textarea');
    this.pieces = segments.map((segment, index) => {
      const area = areas[index] as HTMLTextAreaElement;
      const range = this.rangeOf(segment);
      const text = this.text.slice(range.start, range.end);
      if (area.value !== text) area.value = text;
      return { area, ...range };
    });
    const mayBeOutOfView = this.hasTyped && !this.isPlaced;
    this.isPlaced = true;
    this.hasTyped = false;
    if (this.isSelectionDue) this.placeSelection();
    return mayBeOutOfView;
  }

  private get focused(): Piece | undefined {
    return this.pieces.find(({ area }) => area === document.activeElement);
  }

  private take(event: InputEvent) {
    const typed = this.pieces.find(({ area }) => area === event.target);
    if (!typed) return;
    // Words that are dragged come back at once, and their new place must still be there.
    if (event.inputType === 'deleteByDrag') event.stopPropagation();
    const { area, start, end } = typed;
    const text = area.value;
    const growth = text.length - (end - start);
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    this.pieces = this.pieces.map((piece) => {
      if (piece.start < start) return piece;
      return { ...piece, start: piece === typed ? start : piece.start + growth, end: piece.end + growth };
    });
    this.hasTyped = true;
  }

  private placeSelection() {
    const { start, end, direction } = this.selection;
    const line = this.layout.lineAt(start);
    for (const slice of this.layout.getSlices()) {
      if (slice.kind !== 'gap' || line < slice.startLine || line >= slice.startLine + slice.count) continue;
      this.layout.expand(slice.key); // which renders the text areas again
      return;
    }
    const segment = this.segmentAt(line);
    const range = segment && this.rangeOf(segment);
    const piece = this.pieces.find((one) => one.start === range?.start);
    if (!piece) return;
    this.isSelectionDue = false;
    const { area } = piece;
    if (area !== document.activeElement) area.focus({ preventScroll: true });
    const from = Math.min(start, piece.end) - piece.start;
    const to = Math.min(end, piece.end) - piece.start;
    if (area.selectionStart !== from || area.selectionEnd !== to) area.setSelectionRange(from, to, direction);
  }
}

const selectionIn = ({ area, start }: Piece): TextSelection => ({
  start: start + area.selectionStart,
  end: start + area.selectionEnd,
  direction: area.selectionDirection,
});
