import { applyChanges, type Changes } from '@vorn/client-core/text/changes';
import { movedSelection, type TextSelection } from '../../store/files/editing/undo-history';
import type { TextBox } from './follow-text';

/** Lines by their places in the text. The one at `end` is no longer among them. */
interface Lines {
  first: number;
  end: number;
}

interface PartAreaOptions {
  area: HTMLTextAreaElement;
  /** Holds the text area in its place. The height of a line is in its `--line-height`. */
  frame: HTMLElement;
  text: string;
  /** Brings a place of the text into view. */
  reveal(offset: number): void;
}

/** In characters. A shorter text is never cut, since the browser lays it out quickly enough. */
const MOST_WHOLE = 40_000;

/** How many lines a part has above and below those that are needed. No key moves the caret farther, but to an end of the text. */
const ROOM = 50;

/** The same while the caret goes up or down. The browser forgets the caret's column when the part moves. */
const ROOM_UP_OR_DOWN = 250;

/** In pixels. The ends of a part are farther out of view, unless the browser scrolls there. */
const BESIDE = 100;

const MODIFIERS = ['Shift', 'Control', 'Alt', 'Meta'];

const boxes = new WeakMap<HTMLTextAreaElement, TextBox>();

/** Returns the whole text of a text area that may have only a part of it. */
export const textBoxOf = (area: HTMLTextAreaElement): TextBox | undefined => boxes.get(area);

/**
 * A text area that has only the lines near the view, since the browser takes long to lay out a long text. To its user it
 * has all of them. If any of the selection is near the view, the text area has all of that, too: the browser then copies,
 * drags and replaces it as in any other text area. A selection that is farther away comes back before it is used.
 */
export class PartArea implements TextBox {
  readonly element: HTMLTextAreaElement;
  /** The text before and after the part. */
  private above = '';
  private below = '';
  private near: Lines = { first: 0, end: 0 };
  /** A selection that the part doesn't have, and where the caret of the text area is instead: at an end of the part. */
  private away: { selected: TextSelection; caret: number } | null = null;
  private isComposing = false;
  /** The user is selecting text with the mouse, or dragging some. */
  private isHeld = false;
  /** The last key was an arrow up or down. */
  private isUpOrDown = false;
  /** Set from a key press until the browser has scrolled to what came of it. */
  private frameOfUse: number | undefined;

  constructor(private readonly options: PartAreaOptions) {
    this.element = options.area;
    this.fit({ text: options.text, selected: { start: 0, end: 0 } });
  }

  /** Returns what ends it. */
  open(): () => void {
    const { element } = this;
    boxes.set(element, this);
    const listening = new AbortController();
    // Captured, so that other listeners already find the selection in its place.
    const options = { capture: true, signal: listening.signal };
    for (const type of ['keydown', 'compositionstart', 'copy', 'cut', 'paste'])
      element.addEventListener(type, (event) => this.use(event), options);
    element.addEventListener('beforeinput', (event) => this.insertAway(event), options);
    for (const type of ['compositionstart', 'compositionend'])
      element.addEventListener(type, () => this.setComposing(type === 'compositionstart'), options);
    element.addEventListener('selectionchange', () => this.fit(), options);
    element.addEventListener('focus', (event) => this.comeBack(event), options);
    element.addEventListener('pointerdown', (event) => this.setHeld(isSelecting(event)), options);
    element.addEventListener('dragstart', () => this.setHeld(true), options);
    for (const type of ['pointerup', 'dragend']) addEventListener(type, () => this.setHeld(false), options);
    return () => {
      boxes.delete(element);
      listening.abort();
      if (this.frameOfUse !== undefined) cancelAnimationFrame(this.frameOfUse);
    };
  }

  getText = (): string => this.above + this.element.value + this.below;

  getSelection(): TextSelection {
    this.settle();
    return this.selected;
  }

  select(selection: TextSelection) {
    this.place(selection);
    if (this.away) this.fit();
  }

  change(changes: Changes) {
    if (changes.length === 0) return;
    this.fit({ text: applyChanges(this.getText(), changes), selected: movedSelection(changes, this.selected) });
  }

  /** Called when other lines may have come near the view. */
  cover(near: Lines) {
    this.near = near;
    this.fit();
  }

  private get selected(): TextSelection {
    const { element, above, away } = this;
    if (away && this.isAway) return away.selected;
    const { selectionStart: start, selectionEnd: end, selectionDirection: direction } = element;
    return { start: above.length + start, end: above.length + end, direction };
  }

  private get isAway(): boolean {
    const { away, element } = this;
    return away !== null && element.selectionStart === away.caret && element.selectionEnd === away.caret;
  }

  private setComposing(isComposing: boolean) {
    this.isComposing = isComposing;
  }

  private setHeld(isHeld: boolean) {
    this.isHeld = isHeld;
    this.fit();
  }

  /** Called before the user does something to the selection. */
  private use(event: Event) {
    if (event instanceof KeyboardEvent) {
      if (MODIFIERS.includes(event.key)) return;
      this.isUpOrDown = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    }
    this.settle();
    if (event.type !== 'keydown' && !this.away) return;
    this.frameOfUse ??= requestAnimationFrame(() => {
      this.frameOfUse = undefined;
      this.fit();
    });
    this.fit();
  }

  /** The focus can come back in the midst of a key press, which then acts on the text. A pointer chooses its own place. */
  private comeBack(event: Event) {
    if (!this.isAway) return;
    this.revealIfSought();
    if (!this.element.matches(':active')) this.use(event);
  }

  /** Text can come without a key, like an emoji. The browser would insert it where the caret stands in place of another. */
  private insertAway(event: InputEvent) {
    const { element } = this;
    if (!this.isAway || event.inputType !== 'insertText' || event.data === null) return;
    event.preventDefault();
    this.use(event);
    element.setRangeText(event.data, element.selectionStart, element.selectionEnd, 'end');
    element.dispatchEvent(new InputEvent('input', { bubbles: true }));
    this.options.reveal(this.selected.end);
  }

  /**
   * The ends of the part are out of view. Who has got to one of them went on from a selection that is away, or went to the
   * end of the text. Who selects with the mouse is still on the way, and needs more text.
   */
  private settle() {
    if (this.isComposing || this.isAway) return;
    const { above, below, away, isHeld, selected } = this;
    this.away = null;
    const end = this.getText().length;
    const isTop = (offset: number) => above !== '' && offset === above.length;
    const isBottom = (offset: number) => below !== '' && offset === end - below.length;
    if (![selected.start, selected.end].some((offset) => isTop(offset) || isBottom(offset))) return;
    const meant = away?.selected ?? (isHeld ? selected : { start: 0, end });
    const past = (offset: number) => (isTop(offset) ? meant.start : isBottom(offset) ? meant.end : offset);
    if (!isHeld) this.revealIfSought();
    this.place({ ...selected, start: past(selected.start), end: past(selected.end) });
  }

  /** Follows the browser, which has scrolled to the caret, if the caret stands at an end of the part in place of another. */
  private revealIfSought() {
    const { top, bottom } = this.element.getBoundingClientRect();
    const isSeen = (end: number) => end > -BESIDE && end < innerHeight + BESIDE;
    if (!(this.above && isSeen(top)) && !(this.below && isSeen(bottom))) return;
    // Later, since the page may just be rendering. It is not painted before.
    queueMicrotask(() => {
      const { start, end, direction } = this.selected;
      this.options.reveal(direction === 'backward' ? start : end);
    });
  }

  /**
   * Moves the part if it lacks lines that the user sees or can get to, or if it has far more than those. `next` is a text
   * to show instead.
   */
  private fit(next?: { text: string; selected: TextSelection }) {
    if (this.isComposing) return;
    this.settle();
    const { near, above, below, isHeld } = this;
    const { text, selected } = next ?? { text: this.getText(), selected: this.selected };
    const starts = lineStarts(text);
    const lineAt = (offset: number) => starts.findLastIndex((start) => start <= offset);
    const within = ({ first, end }: Lines): Lines => ({
      first: Math.min(Math.max(first, 0), starts.length - 1),
      end: Math.min(Math.max(end, 1), starts.length),
    });
    const all = { first: 0, end: starts.length };
    const part = { first: lineAt(above.length), end: lineAt(text.length - below.length) + 1 };
    const own = { first: lineAt(selected.start), end: lineAt(selected.end) + 1 };
    const isNear = own.end > near.first - ROOM && own.first < near.end + ROOM;
    const isUsed = this.frameOfUse !== undefined;
    const isShort = text.length <= MOST_WHOLE;
    const both = { first: Math.min(own.first, near.first), end: Math.max(own.end, near.end) };
    // A selection out of view matters only while the user does something to it.
    const seen = isNear ? both : isUsed ? own : near;
    const around = (lines: number) => within({ first: seen.first - lines, end: seen.end + lines });
    const roomy = isShort ? all : around(this.isUpOrDown ? ROOM_UP_OR_DOWN : ROOM);
    const needed = isShort ? all : around(isUsed ? ROOM : 0);
    const isLacking = next || part.first > needed.first || part.end < needed.end || (isNear && this.isAway);
    const isTight = 2 * sizeOf(part) < sizeOf(roomy);
    const isLong = sizeOf(part) > 2 * sizeOf(roomy) && selected.start === selected.end && !isHeld;
    if (isLacking || isTight || isLong) this.show(text, starts, isHeld ? all : roomy, selected);
  }

  private show(text: string, starts: readonly number[], { first, end }: Lines, selected: TextSelection) {
    const { element, options } = this;
    const from = starts[first] ?? 0;
    const to = (starts[end] ?? text.length + 1) - 1;
    this.above = text.slice(0, from);
    this.below = text.slice(to);
    element.value = text.slice(from, to);
    options.frame.style.top = `calc(${first} * var(--line-height))`;
    options.frame.style.bottom = `calc(${starts.length - end} * var(--line-height))`;
    this.place(selected);
  }

  private place(selected: TextSelection) {
    const { element, above, below } = this;
    const { length } = element.value;
    const [start, end] = [selected.start - above.length, selected.end - above.length];
    const isIn = (start > 0 || above === '') && (end < length || below === '');
    const caret = start > 0 ? length : 0;
    this.away = isIn ? null : { selected, caret };
    element.setSelectionRange(isIn ? start : caret, isIn ? end : caret, selected.direction);
  }
}

const isSelecting = ({ pointerType, button }: PointerEvent) => pointerType === 'mouse' && button === 0;

const sizeOf = ({ first, end }: Lines) => end - first;

/** Returns where each line of a text begins. */
function lineStarts(text: string): number[] {
  const starts = [0];
  for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', end + 1)) starts.push(end + 1);
  return starts;
}
