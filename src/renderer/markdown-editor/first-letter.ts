import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/**
 * Inserts the first letter of a line itself. Chromium does that in several steps, and may report the first ones before
 * it has moved the caret. The next letter would then stand before the first.
 */
export const FirstLetter = Extension.create({
  name: 'firstLetter',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleKeyPress(view, { key }) {
          const { $from, empty } = view.state.selection;
          const isFirst = $from.parent.inlineContent && !$from.nodeBefore?.isText && !$from.nodeAfter?.isText;
          if (!empty || !isFirst || key === 'Enter') return false;
          const insert = () => view.state.tr.insertText(key).scrollIntoView();
          if (!view.someProp('handleTextInput', (handle) => handle(view, $from.pos, $from.pos, key, insert)))
            view.dispatch(insert());
          return true;
        },
      },
    }),
  ],
});
