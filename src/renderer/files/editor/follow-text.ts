import { applyChanges, type Changes, mergeChanges, movedOffset } from '../../store/files/editing/changes';
import { diffTexts } from '../../store/files/editing/diff-texts';
import type { EditSelection, TextSelection } from '../../store/files/editing/undo-history';

/** A text that a text area shows and changes. Others may change it, too. */
export interface TextSource {
  getText(): string;
  /** Returns what ends it. */
  subscribe(onChange: () => void): () => void;
  /** The source may refuse it, and keep its text. */
  edit(text: string, selection: EditSelection): void;
  /** These return what to select. Without them, the browser undoes. */
  undo?(): TextSelection | null;
  redo?(): TextSelection | null;
}

/** What shows the text area's text beside it. */
export interface TextView {
  show(text: string): void;
  /** Called before others change the text. Calling what it returns afterwards keeps the same lines in view. */
  hold(): () => void;
  /** Brings a place of the text into view. */
  reveal(offset: number): void;
}

/** More would take longer to put in place of a part than to set anew. */
const MOST_INSERTED = 5000;

/**
 * Keeps a text area and its source alike. The text area belongs to no component's state: what was typed is there before
 * anything is drawn for it, and an input method keeps its place. Returns what ends it.
 */
export function followText(box: HTMLTextAreaElement, source: TextSource, view: TextView): () => void {
  /** The source's text that the text area was last made of, or that was made of the text area. */
  let known = box.value;
  let selection: TextSelection = { start: 0, end: 0 };
  let isComposing = false;
  let isFollowing = false;
  let isInHistory = false;

  const select = ({ start, end }: TextSelection) => {
    selection = { start, end };
    box.setSelectionRange(start, end);
  };
  const noteSelection = () => {
    selection = { start: box.selectionStart, end: box.selectionEnd };
  };

  const follow = () => {
    const text = source.getText();
    // An input method loses its place when the text changes under it.
    if (text === known || isComposing) return;
    const { winner, loser } = mergeChanges(diffTexts(known, box.value), diffTexts(known, text), () => known);
    const release = isInHistory ? null : view.hold();
    isFollowing = true;
    change(box, loser);
    isFollowing = false;
    known = text;
    select({ start: movedOffset(loser, selection.start), end: movedOffset(loser, selection.end) });
    view.show(box.value);
    release?.();
    if (winner.length > 0) write(selection); // the word that was being composed
  };

  const write = (before: TextSelection) => {
    // While a word is composed, others may have written: it waits for its end to be joined with that.
    if (source.getText() !== known) return;
    known = box.value;
    source.edit(known, { before, after: selection });
    follow();
  };

  const onInput = () => {
    if (isFollowing) return;
    const before = selection;
    noteSelection();
    view.show(box.value);
    write(before);
  };

  const stepInHistory = (event: Event, step: 'undo' | 'redo') => {
    if (!source[step]) return;
    event.preventDefault();
    if (isComposing) return;
    isInHistory = true;
    const there = source[step]();
    isInHistory = false;
    if (!there) return;
    select(there);
    view.reveal(there.end);
  };
  const onBeforeInput = (event: InputEvent) => {
    if (event.inputType === 'historyUndo') stepInHistory(event, 'undo');
    if (event.inputType === 'historyRedo') stepInHistory(event, 'redo');
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const isMod = event.metaKey || event.ctrlKey;
    const key = event.key.toLowerCase();
    if (event.altKey) return;
    if (isMod && key === 'z') stepInHistory(event, event.shiftKey ? 'redo' : 'undo');
    else if (isMod && key === 'y') stepInHistory(event, 'redo');
    else if (!isMod && key === 'tab') {
      event.preventDefault();
      document.execCommand('insertText', false, '\t');
    }
  };

  const onComposition = ({ type }: Event) => {
    isComposing = type === 'compositionstart';
    if (!isComposing) follow();
  };
  const onSelection = (event: Event) => {
    // React would ask at each letter where the caret is, for which the whole page must be laid out.
    event.stopPropagation();
    if (!isFollowing) noteSelection();
  };

  const listening = new AbortController();
  const { signal } = listening;
  box.addEventListener('keydown', onKeyDown, { signal });
  box.addEventListener('beforeinput', onBeforeInput, { signal });
  box.addEventListener('input', onInput, { signal });
  box.addEventListener('compositionstart', onComposition, { signal });
  box.addEventListener('compositionend', onComposition, { signal });
  box.addEventListener('selectionchange', onSelection, { signal });
  const unsubscribe = source.subscribe(follow);
  follow();
  return () => {
    listening.abort();
    unsubscribe();
  };
}

/** Setting a long text anew takes the browser many times longer than changing a part of it, which needs the focus. */
function change(box: HTMLTextAreaElement, changes: Changes) {
  const before = box.value;
  const after = applyChanges(before, changes);
  const [part] = diffTexts(before, after);
  if (!part) return;
  if (box === document.activeElement && part.text.length <= MOST_INSERTED) {
    box.setSelectionRange(part.from, part.to);
    // A text area takes no elements, but "insertText" would take a second for some hundred lines.
    const html = part.text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    document.execCommand(html ? 'insertHTML' : 'delete', false, html);
  }
  if (box.value !== after) box.value = after;
}
