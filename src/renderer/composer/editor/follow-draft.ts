import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { normalizeLineEndings } from '@vorn/client-core/text/line-endings';
import { useStore } from '../../store/app-store';

/**
 * Keeps a text area and its composer's draft the same. The draft also changes elsewhere: a message that could not be
 * sent comes back, a dictation ends, a queued message is edited. The caret then stays in its place. The text is in no
 * component's state, so that typing a letter renders nothing else. Returns what ends it.
 */
export function followDraft(box: HTMLTextAreaElement, slot: string): () => void {
  const { inputDraft, setInputDraft } = useStore.getState();
  /** The draft as the text area last showed or wrote it. */
  let known = '';
  let isComposing = false;

  const show = () => {
    const draft = inputDraft(slot);
    // An input method loses its place when the text changes while it composes.
    if (draft === known || isComposing) return;
    // An answer whose question has gone follows the text of a composer that had no focus. Its writer goes on there.
    const isContinued = box !== document.activeElement && known !== '' && draft.startsWith(known);
    const isAtEnd = isContinued || box.selectionEnd === box.value.length;
    replaceChanged(box, normalizeLineEndings(known), normalizeLineEndings(draft));
    if (isAtEnd) moveToEnd(box);
    known = draft;
  };
  const write = () => {
    if (inputDraft(slot) !== known) return; // what others have written to the draft comes first
    known = box.value;
    setInputDraft(slot, known);
  };

  const onComposition = ({ type }: Event) => {
    isComposing = type === 'compositionstart';
    if (isComposing) return;
    show();
    write();
  };

  const listening = new AbortController();
  const { signal } = listening;
  box.addEventListener('input', write, { signal });
  box.addEventListener('compositionstart', onComposition, { signal });
  box.addEventListener('compositionend', onComposition, { signal });
  // Without this, React asks at each letter where the caret is, and the browser must lay out the whole page for it.
  box.addEventListener('selectionchange', (event) => event.stopPropagation(), { signal });
  box.value = '';
  show();
  const stop = useStore.subscribe(show);
  return () => {
    listening.abort();
    stop();
  };
}

export function moveToEnd(box: HTMLTextAreaElement) {
  box.setSelectionRange(box.value.length, box.value.length);
  box.scrollTop = box.scrollHeight;
}

interface Change {
  start: number;
  end: number;
  /** What replaces the text between `start` and `end`. */
  text: string;
}

/** Replaces only what differs, so that the caret stays and what an input method has just added is kept. */
function replaceChanged(box: HTMLTextAreaElement, before: string, after: string) {
  const theirs = changeBetween(before, after);
  const own = changeBetween(before, box.value);
  const change = { ...theirs, start: placeAfter(own, theirs.start), end: placeAfter(own, theirs.end) };
  if (box === document.activeElement && edit(box, change)) return;
  box.setRangeText(change.text, change.start, change.end, 'preserve');
  forgetEdits(box); // undoing them would now bring back wrong text
}

/** Makes the browser forget what can be undone in a text, by moving it to where it is. */
export const forgetEdits = (text: Element) => text.parentElement?.moveBefore(text, text.nextSibling);

/**
 * Edits the field as if the user had typed, so that this and all earlier edits can be undone. Returns false for a
 * hidden field.
 */
export function edit(box: HTMLTextAreaElement, change: Change): boolean {
  const { start, end, text } = change;
  if (start === end && !text) return true;
  const { selectionStart, selectionEnd, scrollTop, scrollHeight, clientHeight } = box;
  box.setSelectionRange(start, end);
  // Inserted as HTML, of which a text area keeps the text: "insertText" takes a second for some hundred lines.
  const html = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  const isDone = document.execCommand(html ? 'insertHTML' : 'delete', false, html);
  box.setSelectionRange(placeAfter(change, selectionStart), placeAfter(change, selectionEnd));
  const isAbove = start < selectionStart;
  box.scrollTop = isAbove ? box.scrollHeight - box.clientHeight - (scrollHeight - clientHeight - scrollTop) : scrollTop;
  return isDone;
}

/** Returns where a place in the text is after the change. */
function placeAfter({ start, end, text }: Change, place: number) {
  return place < start ? place : Math.max(place + text.length - (end - start), start);
}

/** Compares from the end first: text that comes back is put before the draft, and the change is then only that text. */
function changeBetween(before: string, after: string): Change {
  const same = commonTail(before, after, 0);
  const start = Math.min(commonHead(before, after), Math.min(before.length, after.length) - same);
  return { start, end: before.length - same, text: after.slice(start, after.length - same) };
}
