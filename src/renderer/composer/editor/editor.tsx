import { type ComponentProps, type RefObject, useLayoutEffect } from 'react';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';
import { followDraft } from './follow-draft';

/** In lines of text: the height when empty, and the height from which the text scrolls. */
const HEIGHTS = {
  slim: 'min-h-[calc(2lh+1rem)] max-h-[calc(9.4lh+1rem)]',
  medium: 'min-h-[calc(3lh+1rem)] max-h-[calc(9.4lh+1rem)]',
  tall: 'min-h-[calc(3lh+1rem)] max-h-[calc(20.35lh+1rem)]',
};

export type EditorSize = keyof typeof HEIGHTS;

interface EditorProps extends Omit<ComponentProps<'textarea'>, 'value' | 'defaultValue'> {
  ref: RefObject<HTMLTextAreaElement | null>;
  slot: string;
  size: EditorSize;
}

/** The text area of a composer. */
export function Editor({ ref, slot, size, ...rest }: EditorProps) {
  useLayoutEffect(() => (ref.current ? followDraft(ref.current, slot) : undefined), [ref, slot]);
  return (
    <div className={`text-large relative flex flex-col ${HEIGHTS[size]}`}>
      {/* Without a form, the browser searches the whole page at each letter for fields to fill in. */}
      <form className="contents">
        <textarea
          {...rest}
          ref={ref}
          className="text-highlight px-inset scroll-mask-y field-sizing-content min-h-0 grow resize-none pt-3 pb-1 outline-none [--scroll-mask-feather:12px]"
        />
      </form>
      <FadingScrollbar scrollRef={ref} interactive />
    </div>
  );
}
