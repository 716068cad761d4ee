import { Extension } from '@tiptap/core';
import { Code } from '@tiptap/extension-code';
import { Table, TableRow } from '@tiptap/extension-table';
import { StarterKit } from '@tiptap/starter-kit';
import { Item } from './list-item';
import { Cell, HeaderCell } from './table-cells';

const Breaks = Extension.create({
  name: 'breaks',
  addGlobalAttributes: () => [
    // Markdown has two kinds of line breaks. Here they look the same.
    { types: ['hardBreak'], attributes: { isHard: { default: false, rendered: false } } },
  ],
});

/** All that a document can hold: what markdown can keep. */
export const documentExtensions = [
  StarterKit.configure({
    code: false,
    link: {
      autolink: false,
      openOnClick: false,
      shouldAutoLink: () => false,
      HTMLAttributes: { rel: null, target: null, tabindex: -1 },
    },
    listItem: false,
    // An empty last line is added only below blocks that Enter doesn't lead out of, like tables.
    trailingNode: { notAfter: ['paragraph', 'heading', 'bulletList', 'orderedList', 'blockquote'] },
    underline: false,
  }),
  Breaks,
  Code.extend({ excludes: '' }), // code can be bold, or a link
  Item,
  Table,
  TableRow,
  Cell,
  HeaderCell,
];
