import { ChevronDown, ChevronUp, X } from 'lucide-react';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { IconButton } from '../controls/icon-button';
import { Spinner } from '../controls/spinner';
import { FloatingLayer } from '../floating-layer';
import { useDeferredLoading } from '../motion/loading';
import { textAround } from './findable-lines';
import { adoptHighlightStyles, placeOfActiveMatch } from './highlights';
import { type Found, NOTHING_FOUND, PageSearch } from './page-search';

/** Opened from the application's menu; mounted once for a window. */
export function FindBar() {
  const [isOpen, setIsOpen] = useState(false);
  const [query, setQuery] = useState('');
  useEffect(() => {
    adoptHighlightStyles(document); // early, since this computes the styles of every element anew
    const open = () => setIsOpen(true);
    const { onMenuFind, onMenuFindNext, onMenuFindPrevious } = desktopBridge;
    const removals = [onMenuFind(open), onMenuFindNext(open), onMenuFindPrevious(open)];
    return () => removals.forEach((remove) => void remove());
  }, []);
  return isOpen && <OpenBar query={query} onQuery={setQuery} onClose={() => setIsOpen(false)} />;
}

interface OpenBarProps {
  query: string;
  onQuery(query: string): void;
  onClose(): void;
}

function OpenBar({ query, onQuery, onClose }: OpenBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const { found, step } = usePageSearch(query);
  const { shift, giveWay } = useWayForMatch(bar, found);
  useWindowKeys(
    'bar',
    ({ key }) => {
      if (key === 'Escape') onClose();
      return key === 'Escape';
    },
    { contains: (element) => bar.current?.contains(element) ?? false },
  );

  useLayoutEffect(() => field.current?.select(), []);
  const onStep = useEffectEvent(step);
  useEffect(() => {
    const removals = [
      desktopBridge.onMenuFind(() => field.current?.select()),
      desktopBridge.onMenuFindNext(() => onStep(1)),
      desktopBridge.onMenuFindPrevious(() => onStep(-1)),
    ];
    return () => removals.forEach((remove) => void remove());
  }, []);

  return (
    <FloatingLayer
      ref={bar}
      focusBorrower={bar}
      role="search"
      aria-label="Find in page"
      data-find-exclude=""
      style={{ translate: `0 ${shift}px` }}
      onPointerLeave={giveWay}
      className="z-dialog rounded-menu border-line bg-popover-bg shadow-popover has-[input:focus]:border-line-strong fixed top-12 right-4 flex items-center border p-1"
    >
      <input
        ref={field}
        type="text"
        aria-label="Find"
        placeholder="Find"
        value={query}
        onChange={(event) => onQuery(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          event.preventDefault();
          step(event.shiftKey ? -1 : 1);
        }}
        className="text-highlight text-normal h-7 w-44 px-2 outline-none"
      />
      <Count query={query.trim()} found={found} />
      <IconButton icon={ChevronUp} size="small" aria-label="Previous match" onClick={() => step(-1)} />
      <IconButton icon={ChevronDown} size="small" aria-label="Next match" onClick={() => step(1)} />
      <IconButton icon={X} size="small" aria-label="Close" onClick={onClose} />
    </FloatingLayer>
  );
}

/** The space between a match and the bar below it. */
const GAP_PX = 6;

/**
 * Returns how far the bar moves down to show a match that it would cover. Under the pointer it stays in its place, since
 * another click may follow there.
 */
function useWayForMatch(bar: RefObject<HTMLElement | null>, found: Found) {
  const [shift, setShift] = useState(0);
  const giveWay = () => {
    const [element, match] = [bar.current, placeOfActiveMatch()];
    if (!element || element.matches(':hover')) return;
    const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = element; // without the shift
    const isCovered =
      match && match.right > left && match.left < left + width && match.bottom > top && match.top < top + height;
    setShift(isCovered ? match.bottom + GAP_PX - top : 0);
  };
  const onFound = useEffectEvent(giveWay);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the match has another place each time
  useLayoutEffect(() => onFound(), [found]);
  return { shift, giveWay };
}

function Count({ query, found }: { query: string; found: Found }) {
  const isSearching = query !== found.query.trim();
  const showsSpinner = useDeferredLoading(isSearching);
  return (
    <span role="status" className="text-faint text-small min-w-16 px-2 text-right tabular-nums">
      {showsSpinner && <Spinner size={10} tone="spinner" />}
      {query && !isSearching && (found.count > 0 ? `${found.current + 1} of ${found.count}` : 'Not found')}
    </span>
  );
}

function usePageSearch(query: string) {
  const [found, setFound] = useState(NOTHING_FOUND);
  const search = useRef<PageSearch>(null);
  const [begin] = useState(() => textAround(document.activeElement)); // the bar takes the focus later
  useEffect(() => {
    const opened = new PageSearch(setFound, begin);
    search.current = opened;
    return () => opened.close();
  }, [begin]);
  useEffect(() => search.current?.search(query), [query]);
  return { found, step: (by: 1 | -1) => search.current?.step(by) };
}
