import { useEffect } from 'react';
import { latinLetter } from './latin-letter';
import { useWindowKeys } from './use-window-keys';
import { watchKeys } from './window-keys';

/** A text field as these keys see it: a text, and what is selected of it. */
interface EditableField {
  el: HTMLElement;
  text: string;
  /** Equal to `end` when there is only a caret. */
  start: number;
  end: number;
  select(from: number, to: number): void;
}

/** The text that these keys deleted last. Deletions that directly follow one another are joined. */
let killBuffer = '';
/** Where these keys deleted last: the field, and the position of its caret afterwards. */
let lastKill: { element: HTMLElement; caret: number } | null = null;

/** On macOS: Control with K deletes to the line's end, with W the word before the caret, and with Y brings it back. */
export function useEmacsKeys() {
  const enabled = desktopBridge.platform === 'darwin';
  useEffect(() => {
    if (!enabled) return;
    return watchKeys({
      onPress(event) {
        if (event.key !== 'Control' && !['k', 'w'].includes(nameOf(event))) lastKill = null;
      },
    });
  }, [enabled]);
  useWindowKeys(
    'shortcut',
    (event) => {
      const name = nameOf(event);
      const field = ['k', 'w', 'y'].includes(name) && fieldFor(event.composedPath()[0]);
      if (!field) return false;
      if (name === 'y') yank(field.el);
      else kill(field, name === 'k');
      return true;
    },
    { enabled },
  );
}

const nameOf = ({ keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent) =>
  ctrlKey && !metaKey && !altKey && !shiftKey ? latinLetter({ keyCode }) : '';

function kill(field: EditableField, isForward: boolean) {
  const { el, text, start, end } = field;
  const isCaret = start === end;
  const from = isCaret && !isForward ? wordRuboutStart(text, start) : start;
  const to = isCaret && isForward ? killLineEnd(text, start) : end;
  if (from === to) return;
  const killed = text.slice(from, to);
  const isChain = lastKill?.element === el && lastKill.caret === (isForward ? from : to);
  const before = isChain ? killBuffer : '';
  killBuffer = isForward ? before + killed : killed + before;
  lastKill = { element: el, caret: from };
  field.select(from, to);
  document.execCommand('delete'); // an edit like any other: it can be undone
}

/** Returns where a deletion with K ends: at the end of the line, or after its line break when the caret is there already. */
function killLineEnd(text: string, offset: number): number {
  const lineBreak = text.indexOf('\n', offset);
  if (lineBreak < 0) return text.length;
  return lineBreak === offset ? offset + 1 : lineBreak;
}

function wordRuboutStart(text: string, offset: number): number {
  let start = text.slice(0, offset).trimEnd().length;
  while (start > 0 && text.charAt(start - 1).trim()) start--;
  return start;
}

function yank(element: HTMLElement) {
  if (isTextControl(element)) {
    if (killBuffer) document.execCommand('insertText', false, killBuffer);
    return;
  }
  for (const [index, line] of killBuffer.split('\n').entries()) {
    if (index > 0) document.execCommand('insertLineBreak');
    if (line) document.execCommand('insertText', false, line);
  }
}

const isTextControl = (element: unknown) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Returns null for elements that hold no editable text, and for passwords. Terminals handle these keys themselves. */
function fieldFor(element: EventTarget | undefined): EditableField | null {
  if (!(element instanceof HTMLElement) || element.closest('.xterm')) return null;
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
    const { value: text, selectionStart: start, selectionEnd: end, type, readOnly, disabled } = element;
    if (start === null || type === 'password' || readOnly || disabled) return null;
    return { el: element, text, start, end: end ?? start, select: (from, to) => element.setSelectionRange(from, to) };
  }
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  if (element.getAttribute('contenteditable') !== 'plaintext-only' || !selection || !range) return null;
  if (!element.contains(range.commonAncestorContainer)) return null;
  const before = range.cloneRange();
  before.selectNodeContents(element);
  before.setEnd(range.startContainer, range.startOffset);
  const start = before.toString().length;
  return {
    el: element,
    text: element.textContent,
    start,
    end: start + range.toString().length,
    select(from, to) {
      selection.setBaseAndExtent(...pointAt(element, from), ...pointAt(element, to));
    },
  };
}

/** Returns the text node at the offset, and the offset within it. */
function pointAt(root: Node, offset: number): [Node, number] {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let last: [Node, number] = [root, 0];
  let left = offset;
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const { length } = node as Text;
    if (left <= length) return [node, left];
    left -= length;
    last = [node, length];
  }
  return last;
}
