import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useWheelZoom } from '../../../components/ui/use-wheel-zoom';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { Size } from '../../../drawing/frame/paint';
import { useKeyScroller } from '../use-key-scroller';
import { clampScale, layOutPages, PAGE_GAP, PAGE_PAD, pageAt, placeAt, pointOf } from './page-layout';
import { PdfPage } from './pdf-page';
import { PageText, type TextShares } from './pdf-page-text';
import { PdfToolbar } from './pdf-toolbar';

interface PdfPagesProps {
  /** Has the document open. */
  frame: DrawingFrame;
  /** The sizes of the pages at scale 1. */
  sizes: readonly Size[];
  name: string;
  onSave(): void;
}

/** Shows the pages below each other. Only those within a pane's height of the visible ones are drawn. */
export function PdfPages({ frame, sizes, name, onSave }: PdfPagesProps) {
  const keyScroller = useKeyScroller();
  const { ref: scroller } = keyScroller;
  const [pane, setPane] = useState<Size>({ width: 0, height: 0 });
  /** Null fits the pages into the pane. */
  const [zoom, setZoom] = useState<number | null>(null);
  const [scrolled, setScrolled] = useState({ x: 0, y: 0 });
  const [texts, setTexts] = useState<TextShares>(new Map());
  const layout = useMemo(() => layOutPages(sizes, zoom, pane.width), [sizes, zoom, pane.width]);

  /** The layout and scroll position on show. The point `x`, `y` of the pane keeps its place when the layout changes. */
  const view = useRef({ layout, left: 0, top: 0, x: 0, y: 0 });
  useLayoutEffect(() => {
    const { current: box } = scroller;
    const { layout: before, left, top, x, y } = view.current;
    if (!box || before === layout) return;
    const point = pointOf(layout, placeAt(before, left + x, top + y));
    box.scrollTo(point.x - x, point.y - y);
    view.current = { layout, left: box.scrollLeft, top: box.scrollTop, x: 0, y: 0 };
    setScrolled({ x: box.scrollLeft, y: box.scrollTop });
  }, [layout, scroller]);

  useLayoutEffect(() => {
    const { current: box } = scroller;
    if (!box) return;
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = box;
      if (width > 0) setPane((pane) => (pane.width === width && pane.height === height ? pane : { width, height }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(box);
    return () => observer.disconnect();
  }, [scroller]);

  const zoomBy = (factor: number, x = 0, y = 0) => {
    Object.assign(view.current, { x, y });
    setZoom((zoom) => clampScale((zoom ?? layout.scale) * factor));
  };
  useWheelZoom(scroller, (factor, { clientX, clientY }) => {
    const { left = 0, top = 0 } = scroller.current?.getBoundingClientRect() ?? {};
    zoomBy(factor, clientX - left, clientY - top);
  });

  const firstNear = pageAt(layout, scrolled.y - pane.height);
  const lastNear = pageAt(layout, scrolled.y + 2 * pane.height);
  const near = pane.width > 0 ? layout.pages.slice(firstNear, lastNear + 1) : [];
  const hasRoom = [...texts.values()].reduce((sum, share) => sum + share, 0) < 1;
  const next = hasRoom && near.find(({ pageNumber }) => !texts.has(pageNumber));
  return (
    <div className="relative min-h-0 grow">
      <div
        {...keyScroller}
        data-pdf-scroller=""
        onScroll={({ currentTarget: { scrollLeft: left, scrollTop: top } }) => {
          Object.assign(view.current, { left, top });
          setScrolled({ x: left, y: top });
        }}
        // The layout effect above keeps the place, so the browser must not.
        className="absolute inset-0 overflow-auto outline-none [overflow-anchor:none]"
      >
        <div
          className="flex flex-col items-center overflow-clip"
          style={{
            width: layout.width,
            height: layout.height,
            gap: PAGE_GAP,
            paddingTop: near[0]?.top ?? PAGE_PAD,
          }}
        >
          {near.map((page) => (
            <PdfPage key={page.pageNumber} frame={frame} page={page} scale={layout.scale}>
              {(page === next || texts.has(page.pageNumber)) && (
                <PageText frame={frame} pageNumber={page.pageNumber} onChange={setTexts} />
              )}
            </PdfPage>
          ))}
        </div>
      </div>
      <PdfToolbar
        name={name}
        page={pageAt(layout, scrolled.y + PAGE_PAD) + 1}
        pageCount={sizes.length}
        scale={layout.scale}
        onZoom={zoomBy}
        onFit={() => setZoom(null)}
        onSave={onSave}
      />
    </div>
  );
}
