import { TableCell, TableHeader } from '@tiptap/extension-table';

const BLOCKS =
  'article, blockquote, dd, div, dl, dt, figure, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, section, table, tbody, td, th, thead, tr, ul';

/** Cells that are pasted from other pages can hold whole blocks. Here, each block begins a line. */
function inOneParagraph(cell: Node): HTMLElement {
  const paragraph = document.createElement('p');
  const endLine = () => {
    if (!isAtLineStart()) paragraph.append(document.createElement('br'));
  };
  const isAtLineStart = () => !paragraph.lastChild || paragraph.lastChild.nodeName === 'BR';
  const add = ({ childNodes }: Node) => {
    for (const node of childNodes) {
      if (node instanceof Element && node.matches(BLOCKS)) {
        endLine();
        add(node);
        endLine();
      } else if (!isAtLineStart() || node instanceof Element || node.textContent?.trim())
        paragraph.append(node.cloneNode(true));
    }
  };
  add(cell);
  if (isAtLineStart()) paragraph.lastChild?.remove();
  return paragraph;
}

// A cell holds a single paragraph, since markdown has only one line for it.
export const Cell = TableCell.extend({
  content: 'paragraph',
  parseHTML: () => [{ tag: 'td', contentElement: inOneParagraph }],
  addKeyboardShortcuts() {
    const isInCell = () => this.editor.isActive('tableCell') || this.editor.isActive('tableHeader');
    return { Enter: () => isInCell() && this.editor.commands.setHardBreak() };
  },
});
export const HeaderCell = TableHeader.extend({
  content: 'paragraph',
  parseHTML: () => [{ tag: 'th', contentElement: inOneParagraph }],
});
