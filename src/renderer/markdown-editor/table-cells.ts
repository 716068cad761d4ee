import { TableCell, TableHeader } from '@tiptap/extension-table';

const BLOCKS =
  'article, blockquote, dd, div, dl, dt, figure, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, section, table, tbody, td, th, thead, tr, ul';

/** Other pages have whole blocks in their cells. Here each of them begins a line. */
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

// What a cell holds stands on one line of markdown.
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
