import { ChevronDown } from 'lucide-react';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { LongText } from '../../components/ui/long-text';

/** If the pointer moves further between press and release, the user selects text and the click doesn't count. */
const DRAG_SLOP_PX = 5;
/** A second click within this time is a double click, which selects a word. */
const DOUBLE_CLICK_MS = 200;

/** Shows the beginning of a long text. A click shows more of it, in a box that scrolls, and another click less. */
export function CollapsibleText({ text }: { text: string }) {
  const [isExpanded, setIsExpanded] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const pressed = useRef({ x: 0, y: 0 });
  const pendingToggle = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(pendingToggle.current), []);

  const toggle = () => {
    if (box.current) box.current.scrollTop = 0;
    setIsExpanded(!isExpanded);
  };
  const toggleIfMeant = () => {
    const { current: element } = box;
    if (!element || getSelection()?.isCollapsed === false) return;
    if (element.scrollHeight > element.clientHeight || isExpanded) toggle();
  };
  const onClick = ({ detail, clientX, clientY }: MouseEvent) => {
    clearTimeout(pendingToggle.current);
    const { x, y } = pressed.current;
    const isDrag = Math.max(Math.abs(clientX - x), Math.abs(clientY - y)) > DRAG_SLOP_PX;
    if (detail === 1 && !isDrag) pendingToggle.current = setTimeout(toggleIfMeant, DOUBLE_CLICK_MS);
  };
  return (
    // The style sheet fades the end of a text that is cut off, and shows a hand over it, so that nothing has to be
    // measured.
    // biome-ignore lint/a11y/noStaticElementInteractions: screen readers and search have the whole text anyway
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      ref={box}
      data-collapsed={isExpanded ? undefined : ''}
      // While the text is collapsed, only a search can scroll it.
      onScroll={({ currentTarget }) => currentTarget.scrollTop > 0 && setIsExpanded(true)}
      onFocus={({ currentTarget }) => currentTarget.scrollTo(0, 0)}
      onPointerDown={({ clientX: x, clientY: y }) => {
        pressed.current = { x, y };
      }}
      onClick={onClick}
      className={`scroll-mask-b text-large text-highlight [container-type:scroll-state] relative transition-[max-height] duration-200 [--scroll-mask-feather:1.25rem] motion-reduce:transition-none ${isExpanded ? 'max-h-[calc(9lh+0.75rem)] overflow-y-auto' : 'max-h-[calc(3.5lh+0.75rem)] overflow-hidden'}`}
    >
      <div className="px-inset py-1.5 [@container_scroll-state(scrollable:y)]:cursor-pointer">
        {/* Says that there is more, since the fade may fall on an empty line, and is a button for the keyboard. */}
        <button
          type="button"
          aria-label={isExpanded ? 'Show less' : 'Show all'}
          onClick={(event) => {
            event.stopPropagation();
            toggle();
          }}
          className={`text-muted rounded-small pointer-events-none absolute right-1 bottom-3 outline-offset-0 ${isExpanded ? 'rotate-180 opacity-0 focus-visible:opacity-100' : 'hidden [@container_scroll-state(scrollable:y)]:block'}`}
        >
          <ChevronDown size={14} />
        </button>
        {/* Each line reads in its own direction. */}
        <div className="max-w-measure text-left **:[unicode-bidi:plaintext]">
          <LongText text={text} />
        </div>
      </div>
    </div>
  );
}
