import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/**
 * Writes the first letter of a line itself. Chromium takes several steps for it, and sometimes tells of the first ones
 * before it has moved the caret: what is typed next would then stand before that letter.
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
