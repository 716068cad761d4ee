import { diffTexts } from '@vorn/client-core/text/diff-texts';
import { type Changes, mergeChanges } from '@vorn/client-core/text/text-changes';
import { latinLetter } from '../../keys/latin-letter';
import { type EditSelection, movedSelection, type TextSelection } from '../../store/files/editing/undo-history';

/** A text that a text area shows and changes. Others may change it, too. */
export interface TextSource {
  getText(): string;
  /** Returns what ends it. */
  subscribe(onChange: () => void): () => void;
  /** The source may refuse the edit, and keep its text. */
  edit(text: string, selection: EditSelection): void;
  /** Both return what to select afterwards. Without them, the browser undoes by itself. */
  undo?(): TextSelection | null;
  redo?(): TextSelection | null;
}

/** What people type into: a text area, or several that are one text together. */
export interface TextBox {
  /** Receives the keys and other events of the text. */
  element: HTMLElement;
  getText(): string;
  getSelection(): TextSelection;
  select(selection: TextSelection): void;
  /** Applies what others have written. */
  change(changes: Changes): void;
}

/** What shows the text around the text area, like line numbers and colours. */
export interface TextView {
  /** Shows the text. While an input method is composing a word, the text area must not be changed. */
  show(text: string, isComposing: boolean): void;
  /** Called before others change the text. Calling what it returns afterwards keeps the same lines in view. */
  hold(): () => void;
  /** Brings a place of the text into view. */
  reveal(offset: number): void;
}

/**
 * Keeps a text area and its source the same. The text is in no component's state: what was typed shows before anything
 * is rendered, and an input method keeps its place. Returns what ends it.
 */
export function followText(box: TextBox, source: TextSource, view: TextView): () => void {
  /** The source's text as the text area last showed or wrote it. */
  let known = box.getText();
  let selection: TextSelection = { start: 0, end: 0 };
  /** An input method is composing a word of several keys. It counts as one edit, once it is finished. */
  let isComposing = false;
  let composedFrom = selection;
  /** Whether the same lines stay in view when the text changes. */
  let holdsView = false;
  /** After Escape, Tab moves on to the next control: without a pointer, people couldn't leave the text otherwise. */
  let tabLeaves = false;
  /** Whether the text was read-only before the user came to it. Otherwise they may still be typing. */
  let cameToRead = false;

  const select = (next: TextSelection) => {
    selection = next;
    box.select(next);
  };
  const noteSelection = () => {
    selection = box.getSelection();
  };

  const follow = () => {
    const text = source.getText();
    // An input method loses its place when the text changes while it composes.
    if (text === known || isComposing) return;
    noteSelection();
    const changes = diffTexts(known, text);
    const { loser } = mergeChanges(diffTexts(known, box.getText()), changes, () => known);
    const release = holdsView ? view.hold() : null;
    box.change(loser);
    known = text;
    composedFrom = movedSelection(loser, composedFrom);
    select(movedSelection(loser, selection));
    view.show(box.getText(), false);
    release?.();
  };

  const write = (before: TextSelection) => {
    known = box.getText();
    source.edit(known, { before, after: selection });
    follow();
  };

  const onInput = (event: Event) => {
    // The browser tells of no end when the text area became read-only meanwhile.
    if (isComposing && event instanceof InputEvent && !event.isComposing)
      event.target?.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }));
    const before = selection;
    noteSelection();
    view.show(box.getText(), isComposing);
    if (!isComposing) write(before);
  };

  const stepInHistory = (event: Event, step: 'undo' | 'redo') => {
    if (!source[step]) return;
    event.preventDefault();
    if (isComposing) return;
    holdsView = false;
    const there = source[step]();
    holdsView = true;
    if (!there) return;
    select(there);
    view.reveal(there.end);
  };
  const onBeforeInput = (event: InputEvent) => {
    if (event.inputType === 'historyUndo') stepInHistory(event, 'undo');
    if (event.inputType === 'historyRedo') stepInHistory(event, 'redo');
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isComposing) noteSelection(); // the event for a caret that has just moved comes later
    const isMod = event.metaKey || event.ctrlKey;
    const key = event.key.toLowerCase();
    // What stands between the text areas handles its own keys.
    if (event.altKey || !(event.target instanceof HTMLTextAreaElement)) return;
    const isReading = cameToRead && event.target.readOnly;
    const letter = isMod && latinLetter(event);
    if (letter === 'z') stepInHistory(event, event.shiftKey ? 'redo' : 'undo');
    else if (letter === 'y') stepInHistory(event, 'redo');
    else if (!isMod && !isComposing && !isReading && !tabLeaves && ['tab', 'escape'].includes(key)) {
      event.preventDefault();
      if (key === 'tab') document.execCommand('insertText', false, '\t');
    }
    if (key !== 'tab' && key !== 'shift') tabLeaves = key === 'escape';
  };
  const onArrival = ({ target }: Event) => {
    tabLeaves = false;
    cameToRead = target instanceof HTMLTextAreaElement && target.readOnly;
  };
  const onFocusIn = (event: FocusEvent) => {
    if (!element.contains(event.relatedTarget as Node | null)) onArrival(event);
  };

  const onCompositionStart = () => {
    noteSelection();
    isComposing = true;
    composedFrom = selection;
  };
  const onCompositionEnd = () => {
    isComposing = false;
    follow();
    if (box.getText() !== known) write(composedFrom);
    view.show(box.getText(), false);
  };
  const onSelection = (event: Event) => {
    // Without this, React asks at each letter where the caret is, and the browser must lay out the whole page for it.
    event.stopPropagation();
    noteSelection();
  };

  const listening = new AbortController();
  const { signal } = listening;
  const { element } = box;
  element.addEventListener('keydown', onKeyDown, { signal });
  element.addEventListener('pointerdown', onArrival, { signal });
  element.addEventListener('focusin', onFocusIn, { signal });
  element.addEventListener('beforeinput', onBeforeInput, { signal });
  element.addEventListener('input', onInput, { signal });
  element.addEventListener('compositionstart', onCompositionStart, { signal });
  element.addEventListener('compositionend', onCompositionEnd, { signal });
  element.addEventListener('selectionchange', onSelection, { signal });
  const unsubscribe = source.subscribe(follow);
  follow();
  holdsView = true;
  return () => {
    listening.abort();
    unsubscribe();
  };
}
