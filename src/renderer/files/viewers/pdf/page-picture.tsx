import { useEffect, useRef } from 'react';
import type { DrawingFrame } from '../../../drawing/drawing-frame';
import type { Size } from '../../../drawing/frame/pdf';
import type { PageDrawer } from './page-drawer';
import type { Box, Page } from './page-layout';

/** A picture is drawn again once nothing has changed for this long. Until then, the old one is stretched. */
const REST_MS = 100;
/** A picture with more pixels would take too much memory. */
const MAX_PIXELS = 4_000_000;
const MAX_SIDE = 16_000;

/** Returns how many pixels a picture of this size has for each pixel of the window. */
export const densityOf = ({ width, height }: Size) =>
  Math.min(devicePixelRatio, Math.sqrt(MAX_PIXELS / (width * height)), MAX_SIDE / Math.max(width, height));

interface PagePictureProps {
  drawer: PageDrawer;
  page: Page;
  scale: number;
  /** The part of the page to draw. */
  part: Box;
}

export function PagePicture({ drawer, page, scale, part }: PagePictureProps) {
  const ref = useRef<HTMLDivElement>(null);
  const { pageNumber } = page;
  const { x, y, width, height } = part;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page has another size when the scale is another
  useEffect(() => {
    const { current: element } = ref;
    if (!element) return;
    const end = new AbortController();
    const { signal } = end;
    const draw = async (frame: DrawingFrame) => {
      const density = densityOf(part);
      const picture = await frame.ask('drawPage', {
        pageNumber,
        scale: scale * density,
        x: x * density,
        y: y * density,
        width: Math.ceil(width * density),
        height: Math.ceil(height * density),
      });
      const image = new Image();
      image.className = 'absolute';
      const percent = (length: number, whole: number) => `${(100 * length) / whole}%`;
      Object.assign(image.style, {
        left: percent(x, page.width),
        top: percent(y, page.height),
        width: percent(width, page.width),
        height: percent(height, page.height),
      });
      image.src = URL.createObjectURL(picture);
      await image.decode();
      URL.revokeObjectURL(image.src);
      if (!signal.aborted) element.replaceChildren(image);
    };
    const begin = () => drawer.draw({ element, pageNumber, draw, signal });
    const timer = element.firstChild ? setTimeout(begin, REST_MS) : begin();
    return () => {
      clearTimeout(timer ?? undefined);
      end.abort();
    };
  }, [drawer, pageNumber, scale, x, y, width, height]);
  return <div ref={ref} className="absolute inset-0" />;
}
