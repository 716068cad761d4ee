import { Fragment, type Node as PmNode } from '@tiptap/pm/model';
import { TextSelection, type Transaction } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { diffArrays } from 'diff';
import { isBlank } from './document/read-markdown';

/** With more differences, the whole document is replaced, since finding them would take too long. */
const MAX_DIFFERENCES = 200;

/** Shows another document. Only what differs is replaced, so that the caret, the selection and what can be undone stay. */
export function replaceChanged(view: EditorView, doc: PmNode) {
  const { state } = view;
  const old = state.doc.children;
  // Markdown can't hold empty lines at the end. They stay, since somebody may be about to write there.
  const emptyLines = old.slice(old.findLastIndex((node) => !isBlank(node)) + 1);
  const blocks = [...doc.children.filter((node) => !isBlank(node)), ...emptyLines];
  const wanted = blocks.length > 0 ? doc.copy(Fragment.from(blocks)) : doc;

  const differences = diffArrays([...old], [...wanted.children], {
    comparator: (one, other) => one.eq(other),
    maxEditLength: MAX_DIFFERENCES,
  });
  let { tr } = state;
  let at = 0;
  let removed = Fragment.empty;
  for (const { added, removed: isRemoved, value } of differences ?? []) {
    const part = Fragment.from(value);
    if (isRemoved) removed = part;
    else {
      if (added) replaceIn(tr, at, removed, part);
      else if (removed.size > 0) tr.delete(at, at + removed.size);
      at += part.size;
      removed = Fragment.empty;
    }
  }
  if (removed.size > 0) tr.delete(at, at + removed.size);
  if (!tr.doc.eq(wanted)) {
    tr = state.tr.replaceWith(0, state.doc.content.size, wanted.content);
    const place = (position: number) => tr.doc.resolve(Math.min(position, tr.doc.content.size));
    tr.setSelection(TextSelection.between(place(state.selection.anchor), place(state.selection.head)));
  }
  if (tr.docChanged) view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true));
}

/** Replaces blocks with others, and of these only what differs. */
function replaceIn(tr: Transaction, at: number, old: Fragment, wanted: Fragment) {
  const start = old.findDiffStart(wanted);
  const end = old.findDiffEnd(wanted);
  if (start === null || !end) return;
  const overlap = Math.max(0, start - Math.min(end.a, end.b));
  const slice = tr.doc.copy(wanted).slice(start, end.b + overlap);
  tr.replace(at + start, at + end.a + overlap, slice);
}
