/**
 * Returns the selected text with formulas as they were written, and lists with their numbers and bullets. The browser knows
 * neither, so they stand in the page while it reads the text. They take no room, since the page would scroll.
 */
export function selectedText(): string {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return '';
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const range = selection.getRangeAt(0);
  const marks = marksIn(range);
  const formulas = [...document.querySelectorAll('.katex')].filter((formula) => range.intersectsNode(formula));
  for (const formula of formulas) if (formula.contains(range.endContainer)) range.setEndAfter(formula);
  for (const place of [...marks.keys(), ...formulas])
    if (place.contains(range.startContainer)) range.setStartBefore(place);

  const written = [...marks].map(([place, mark]) => write(mark, (element) => place.before(element)));
  for (const formula of formulas) {
    const fence = formula.parentElement?.className === 'katex-display' ? '$$' : '$';
    const source = fence + formula.querySelector('annotation')?.textContent + fence;
    // What the browser says of the formula is cut out: it has each letter twice, on lines of their own.
    written.push(write(`${source}\uFFF9`, (element) => formula.before(element)));
    written.push(write('\uFFFB', (element) => formula.after(element)));
  }
  const text = selection.toString().replace(/\uFFF9[^\uFFFB]*\uFFFB?/g, '');

  for (const element of written) element.remove();
  selection.setBaseAndExtent(anchorNode as Node, anchorOffset, focusNode as Node, focusOffset);
  return text;
}

function write(text: string, insert: (element: Element) => void) {
  const element = document.createElement('span');
  element.style.cssText = 'position: fixed; white-space: pre';
  element.textContent = text;
  insert(element);
  return element;
}

/** Returns the marks of all items whose beginning is selected, by what they stand before. */
function marksIn(range: Range): Map<Element | Text, string> {
  const marks = new Map<Element | null, string>();
  const places = new Map<Element | Text, string>();
  for (const item of document.querySelectorAll('.markdown-content li')) {
    const text = range.intersectsNode(item) && firstText(item);
    // Where the selection only ends before the first letter, nothing of the item is copied.
    if (!text || range.comparePoint(text, 0) !== 0 || range.comparePoint(text, 1) !== 0) continue;
    const list = item.parentElement as HTMLElement;
    const indent = ' '.repeat(marks.get(list.closest('li'))?.length ?? 0);
    const mark = list instanceof HTMLOListElement ? `${list.start + [...list.children].indexOf(item)}.` : '-';
    marks.set(item, `${indent}${mark} `);
    places.set(text.parentElement?.closest('.katex') ?? text, `${indent}${mark} `);
  }
  const [only, ...others] = marks.keys();
  const isInOne = others.length === 0 && only?.textContent?.includes(range.toString().trim());
  return isInOne ? new Map() : places;
}

function firstText(item: Element) {
  const texts = document.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) if (texts.currentNode.nodeValue?.trim()) return texts.currentNode as Text;
  return null;
}
