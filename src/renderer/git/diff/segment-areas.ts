import type { TextBox } from '../../files/editor/follow-text';
import { applyChanges, type Changes } from '../../store/files/editing/changes';
import type { TextSelection } from '../../store/files/editing/undo-history';
import type { GapSlice, LiveLayout, SegmentSlice } from './live-layout';

/** A text area, and which part of the text it holds. */
interface Piece {
  area: HTMLTextAreaElement;
  start: number;
  end: number;
}

/**
 * The text areas of a diff, which are one text to the person. They come and go as cuts move and as somebody scrolls; the
 * text and the selection stay.
 */
export class SegmentAreas implements TextBox {
  /** Holds the text areas and what stands between them. */
  element!: HTMLElement;
  /** In it an input method is making a word. The text areas must stay as they are until that is whole. */
  composedSegment: SegmentSlice | undefined;
  private text: string;
  private pieces: readonly Piece[] = [];
  private selection: TextSelection = { start: 0, end: 0 };
  /** The text areas don't have the selection yet. */
  private isSelectionDue = false;
  /** The text areas hold the text as it is now cut. */
  private isPlaced = false;
  private hasTyped = false;

  constructor(private readonly layout: LiveLayout) {
    this.text = layout.getText();
  }

  /** Returns what ends it. */
  open(element: HTMLElement): () => void {
    this.element = element;
    const listening = new AbortController();
    // Before whoever asks for the text.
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

  /** As if the person had typed it. */
  replace(start: number, end: number, text: string) {
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    this.isPlaced = false;
    this.select({ start: start + text.length, end: start + text.length });
    this.hasTyped = true;
    this.element.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }

  /** Shows the lines of a gap. The caret then stands before them. */
  expand({ key, startLine }: GapSlice) {
    const offset = this.layout.lineStart(startLine);
    this.selection = { start: offset, end: offset };
    this.isSelectionDue = true;
    this.layout.expand(key);
  }

  /** While the text has the focus. */
  get caretLine(): number | undefined {
    const hasFocus = this.isSelectionDue || this.focused !== undefined;
    return hasFocus ? this.layout.lineAt(this.selection.start) : undefined;
  }

  /** It must have its text area, wherever it is. */
  get caretSegment(): SegmentSlice | undefined {
    if (this.composedSegment) return this.composedSegment;
    return this.caretLine === undefined ? undefined : this.segmentAt(this.caretLine);
  }

  /** The segment that a line is in, or the nearest one above it. */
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
   * The text areas of these segments have been drawn. Returns whether the person has typed something that moved them, so
   * that the caret may be out of view.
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

  private take({ target }: Event) {
    const typed = this.pieces.find(({ area }) => area === target);
    if (!typed) return;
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
    const { start, end } = this.selection;
    const line = this.layout.lineAt(start);
    for (const slice of this.layout.getSlices()) {
      if (slice.kind !== 'gap' || line < slice.startLine || line >= slice.startLine + slice.count) continue;
      this.layout.expand(slice.key); // which draws the text areas anew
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
    if (area.selectionStart !== from || area.selectionEnd !== to) area.setSelectionRange(from, to);
  }
}

const selectionIn = ({ area, start }: Piece): TextSelection => ({
  start: start + area.selectionStart,
  end: start + area.selectionEnd,
});
