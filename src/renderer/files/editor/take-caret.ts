import { scrollParentOf } from '../../components/ui/find-in-page/scrolling';
import { textBoxOf } from './part-area';

/** Returns what lets the person go on in another text area that shows the same text, where they are in this one. */
export function takeCaret(from: HTMLTextAreaElement): (to: HTMLTextAreaElement) => void {
  const selection = textBoxOf(from)?.getSelection();
  const { scrollTop = 0, scrollLeft = 0 } = scrollParentOf(from) ?? {};
  return (to) => {
    to.focus({ preventScroll: true });
    if (selection) textBoxOf(to)?.select(selection);
    scrollParentOf(to)?.scrollTo({ top: scrollTop, left: scrollLeft, behavior: 'instant' });
  };
}
