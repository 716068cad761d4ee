import { InputRule } from '@tiptap/core';
import { ListItem } from '@tiptap/extension-list';
import { isSecondHalf } from '../components/ui/clicks/double-clicks';

/** Whether a task is done; null for an item that is no task. One list can mix them, as in markdown. */
type Checked = boolean | null;

/** An item of a list, which may be a task. */
export const Item = ListItem.extend({
  content: 'block+',

  addAttributes: () => ({
    checked: {
      default: null as Checked,
      parseHTML: (element): Checked => {
        const box = element.querySelector<HTMLInputElement>(
          ':scope > input[type=checkbox], :scope > label > input, :scope > p > input',
        );
        if (box) return box.checked;
        return element.dataset.checked === undefined ? null : element.dataset.checked === 'true';
      },
      renderHTML: ({ checked }) => (checked === null ? {} : { 'data-type': 'taskItem', 'data-checked': checked }),
    },
  }),

  addKeyboardShortcuts() {
    return {
      ...this.parent?.(),
      Enter: ({ editor }) => {
        const { $from } = editor.state.selection;
        const isTask = $from.depth > 1 && $from.node(-1).type === this.type && $from.node(-1).attrs.checked !== null;
        return editor.commands.splitListItem(this.name, { checked: isTask ? false : null });
      },
    };
  },

  addInputRules() {
    return [
      new InputRule({
        find: /^\s*\[([ x]?)\]\s$/i,
        handler: ({ state, range, match, chain }) => {
          const $from = state.doc.resolve(range.from);
          const checked = match[1]?.trim() !== '' && match[1] !== undefined;
          const isFirst = $from.depth > 1 && $from.node(-1).type === this.type && $from.index(-1) === 0;
          const isPlain = $from.parent.type.name === 'paragraph';
          if (!isPlain) return null;
          const written = chain().deleteRange(range);
          if (!isFirst) written.wrapInList('bulletList');
          written.updateAttributes(this.name, { checked }).run();
        },
      }),
    ];
  },

  addNodeView() {
    return ({ node, editor, getPos }) => {
      const dom = document.createElement('li');
      if (node.attrs.checked === null)
        return { dom, contentDOM: dom, update: (next) => next.type === this.type && next.attrs.checked === null };

      const box = document.createElement('input');
      const contentDOM = document.createElement('div');
      box.type = 'checkbox';
      box.contentEditable = 'false';
      dom.append(box, contentDOM);
      const show = ({ attrs, firstChild }: typeof node) => {
        dom.dataset.checked = String(attrs.checked);
        box.checked = attrs.checked;
        box.ariaLabel = firstChild?.textContent || 'Task';
      };
      show(node);
      box.addEventListener('mousedown', (event) => event.preventDefault()); // the text keeps the focus
      box.addEventListener('click', (event) => isSecondHalf(event) && event.preventDefault()); // a double click ticks once
      box.addEventListener('change', () => {
        const position = getPos();
        if (position !== undefined)
          editor.view.dispatch(editor.state.tr.setNodeAttribute(position, 'checked', box.checked));
      });
      return {
        dom,
        contentDOM,
        update(next) {
          if (next.type !== node.type || next.attrs.checked === null) return false;
          show(next);
          return true;
        },
        stopEvent: ({ target }) => target === box,
        ignoreMutation: (mutation) => mutation.type !== 'selection' && !contentDOM.contains(mutation.target),
      };
    };
  },
});
