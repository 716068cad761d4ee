import {
  type ComponentProps,
  type CSSProperties,
  memo,
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { flushSync } from 'react-dom';
import { ColoredLine } from '../../code/colored-line';
import { columnsOf, sheetWidths } from '../../code/columns';
import { EditedLines } from '../../code/edited-lines';
import { useFindableLines } from '../../components/ui/find-in-page/findable-lines';
import { FadingScrollbar } from '../../components/ui/scrolling/fading-scrollbar';
import { fillArea, PlainTextArea, textAreaBox } from './plain-text-area';
import { followText, type TextSource } from './typing-and-undo';
import { useNearPart } from './use-near-part';

interface CodeAreaProps
  extends Omit<ComponentProps<'textarea'>, 'ref' | 'value' | 'defaultValue' | 'onChange' | 'className'> {
  source: TextSource;
  /** The name's ending chooses the grammar. Null for a text without colours. */
  filename: string | null;
}

/** An editor for code, which fills its container. Typing a letter renders only its line. */
export function CodeArea({ source, filename, ...rest }: CodeAreaProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  return (
    <CodeSheet key={filename} {...{ box, source, filename }}>
      <PlainTextArea {...rest} ref={box} className="py-2.5 text-transparent outline-none" />
    </CodeSheet>
  );
}

interface CodeSheetProps {
  box: RefObject<HTMLTextAreaElement | null>;
  source: TextSource;
  filename: string | null;
  /** The text area. */
  children: ReactNode;
}

/** In pixels, above and below the text. */
const PADDING = 10;

/**
 * The layer under a text area: line numbers, and the text in colour. It makes the text area as large as the text, and
 * draws only what is near the view.
 */
function CodeSheet({ box, source, filename, children }: CodeSheetProps) {
  const [text] = useState(() => {
    const lines = new EditedLines(filename);
    lines.setText(source.getText());
    return lines;
  });
  const lines = useSyncExternalStore(text.subscribe, text.getSnapshot);
  const scroller = useRef<HTMLDivElement>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const letter = useRef<HTMLSpanElement>(null);
  const caret = useRef<HTMLSpanElement>(null);
  const near = useNearPart(sheet, letter);
  const { lineHeight } = near;
  const first = Math.max(Math.floor((near.top - PADDING) / lineHeight), 0);
  const last = Math.max(Math.ceil((near.bottom - PADDING) / lineHeight), first);
  const columns = useMemo(() => lines.reduce((most, line) => Math.max(most, line.columns), 0), [lines]);
  const readLines = useCallback(
    () => lines.map(({ id, text }, index) => ({ id, text, top: PADDING + index * lineHeight })),
    [lines, lineHeight],
  );
  useFindableLines(sheet, readLines);

  useLayoutEffect(() => {
    const { current: area } = box;
    const { current: view } = scroller;
    if (!area || !view) return;
    fillArea(area, text.getText());
    const heightOfLine = () => letter.current?.getBoundingClientRect().height ?? 0;
    const reveal = (offset: number) => {
      const { current: place } = caret;
      const { width = 0, height = 0 } = letter.current?.getBoundingClientRect() ?? {};
      if (!place) return;
      const before = text.getText().slice(0, offset).split('\n');
      const top = PADDING + (before.length - 1) * height;
      place.style.top = `${top}px`;
      place.style.left = `calc(var(--gutter) + ${columnsOf(before.at(-1) ?? '') * width}px)`;
      const isInView = top >= view.scrollTop && top + height <= view.scrollTop + view.clientHeight;
      flushSync(() => {}); // the sheet may have to grow first
      place.scrollIntoView({ block: isInView ? 'nearest' : 'center', inline: 'nearest', behavior: 'instant' });
      place.style.top = place.style.left = ''; // or else people could scroll there once the text is shorter
    };
    return followText(textAreaBox(area), source, {
      show: (shown) => text.setText(shown),
      hold() {
        const { scrollTop, scrollLeft } = view;
        const height = heightOfLine();
        const index = Math.max(Math.floor((scrollTop - PADDING) / height), 0);
        const id = text.getSnapshot()[index]?.id;
        return () => {
          const now = text.getSnapshot().findIndex((line) => line.id === id);
          const moved = now < 0 ? 0 : now - index;
          if (moved === 0) return;
          flushSync(() => {}); // the sheet may have to grow first
          view.scrollTo({ top: scrollTop + moved * height, left: scrollLeft, behavior: 'instant' });
        };
      },
      reveal,
    });
  }, [box, source, text]);

  const gutter = `calc(${Math.max(2, String(lines.length).length) + 1}ch + 28px)`;
  const { textWidth, blank, areaColumns } = sheetWidths(columns, near);
  return (
    <div className="relative isolate flex min-h-0 grow flex-col">
      <div
        ref={scroller}
        className="[container-type:scroll-state] min-h-0 grow overflow-auto [overflow-anchor:none] [scroll-timeline:--scroll-x_x]"
        // The caret brings the space above and below the text into view, and keeps off the fades at the sides.
        style={{ scrollPadding: `12px 20px 12px calc(${gutter} + 20px)` }}
      >
        <div
          ref={sheet}
          data-find-exclude=""
          className="text-small relative flex min-h-full min-w-full font-mono leading-[18px] whitespace-pre"
          style={
            {
              '--gutter': gutter,
              height: lines.length * lineHeight + 2 * PADDING,
              width: `calc(var(--gutter) + ${textWidth}px)`,
            } as CSSProperties
          }
        >
          <div
            aria-hidden="true"
            className="bg-popover-bg text-dim sticky left-0 z-1 w-(--gutter) shrink-0 select-none"
          >
            <span ref={letter} className="invisible absolute">
              0
            </span>
            <div className="absolute right-4 text-right" style={{ top: PADDING + first * lineHeight }}>
              <LineNumbers first={first + 1} last={Math.min(last, lines.length)} />
            </div>
          </div>
          <div className="letters-apart relative grow overflow-clip">
            <div className="absolute inset-y-0 left-0 contain-strict" style={{ width: `${areaColumns}ch` }}>
              {children}
            </div>
            <div
              aria-hidden="true"
              className={`pointer-events-none absolute inset-x-0 contain-strict select-none ${filename === null ? 'text-primary' : 'text-muted'}`}
              style={{ top: PADDING + first * lineHeight, height: (last - first) * lineHeight }}
            >
              {lines.slice(first, last).map((line) => (
                <ColoredLine key={line.id} line={line} />
              ))}
            </div>
          </div>
          <div className="scroll-cover-x" style={{ '--blank': `${blank}px` } as CSSProperties} />
          <span ref={caret} aria-hidden="true" className="pointer-events-none absolute h-[1lh] w-px" />
        </div>
      </div>
      <FadingScrollbar scrollRef={scroller} interactive />
    </div>
  );
}

const LineNumbers = memo(function LineNumbers({ first, last }: { first: number; last: number }) {
  return Array.from({ length: Math.max(last - first + 1, 0) }, (_, index) => first + index).join('\n');
});
