import { useStore } from '../../store/app-store';

/**
 * Keeps a text area and its composer's draft alike. Others write the draft, too: a message that could not be sent comes
 * back, a dictation ends, a queued message is taken up. Whoever is writing then goes on where they were. The text area
 * belongs to no component's state, so that nothing is drawn for a letter but the letter. Returns what ends it.
 */
export function followDraft(box: HTMLTextAreaElement, slot: string): () => void {
  const { inputDraft, setInputDraft } = useStore.getState();
  /** The draft that the text area was made of, or that was made of the text area. */
  let known = '';
  let isComposing = false;

  const show = () => {
    const draft = inputDraft(slot);
    // An input method loses its place when the text changes under it.
    if (draft === known || isComposing) return;
    const isAtEnd = box.selectionEnd === box.value.length;
    replaceChanged(box, asInBox(known), asInBox(draft));
    if (isAtEnd) moveToEnd(box);
    known = draft;
  };
  const write = () => {
    if (inputDraft(slot) !== known) return; // what others have written meanwhile comes first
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
  // React would ask at each letter where the caret is, for which the whole page must be laid out.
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

const asInBox = (text: string) => text.replace(/\r\n?/g, '\n');

interface Change {
  start: number;
  end: number;
  /** What stands there instead. */
  text: string;
}

/** Changes only what differs, which the caret, and what an input method has just added, survive. */
function replaceChanged(box: HTMLTextAreaElement, before: string, after: string) {
  const theirs = changeBetween(before, after);
  const own = changeBetween(before, box.value);
  const change = { ...theirs, start: placeAfter(own, theirs.start), end: placeAfter(own, theirs.end) };
  if (box === document.activeElement && edit(box, change)) return;
  box.setRangeText(change.text, change.start, change.end, 'preserve');
  forgetEdits(box); // undoing them would now bring back the wrong text
}

/** Nothing that was typed can be undone any more: a field that is taken out of the page forgets it. */
export const forgetEdits = (box: HTMLTextAreaElement) => box.parentNode?.insertBefore(box, box.nextSibling);

/** As if the user had done it: it can be undone, and so can all that was typed before. Returns false for a hidden field. */
function edit(box: HTMLTextAreaElement, change: Change): boolean {
  const { start, end, text } = change;
  if (start === end && !text) return true;
  const { selectionStart, selectionEnd, scrollTop, scrollHeight, clientHeight } = box;
  box.setSelectionRange(start, end);
  // A text area takes no elements, but "insertText" would take a second for some hundred lines.
  const html = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  const isDone = document.execCommand(html ? 'insertHTML' : 'delete', false, html);
  box.setSelectionRange(placeAfter(change, selectionStart), placeAfter(change, selectionEnd));
  const isAbove = start < selectionStart;
  box.scrollTop = isAbove ? box.scrollHeight - box.clientHeight - (scrollHeight - clientHeight - scrollTop) : scrollTop;
  return isDone;
}

/** Where a place in a text is after the change. */
function placeAfter({ start, end, text }: Change, place: number) {
  return place <= start ? place : Math.max(place + text.length - (end - start), start);
}

/** What was put before a text counts as such: text comes back in front. */
function changeBetween(before: string, after: string): Change {
  const shorter = Math.min(before.length, after.length);
  let same = 0;
  while (same < shorter && before.at(-1 - same) === after.at(-1 - same)) same++;
  let start = 0;
  while (start < shorter - same && before[start] === after[start]) start++;
  return { start, end: before.length - same, text: after.slice(start, after.length - same) };
}
