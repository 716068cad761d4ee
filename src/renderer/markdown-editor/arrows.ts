import { Extension, textInputRule } from '@tiptap/core';

const ARROWS = { '->': '→', '<-': '←', '=>': '⇒', '--': '—', '...': '…' };

/** Replaces some signs with others as they are typed. */
export const TypographyArrows = Extension.create({
  name: 'typographyArrows',
  addInputRules: () =>
    Object.entries(ARROWS).map(([typed, replace]) =>
      textInputRule({
        find(text) {
          if (text.includes('`') || !text.endsWith(typed)) return null; // after a backtick, it may become code
          return { index: text.length - typed.length, text: typed };
        },
        replace,
      }),
    ),
});
