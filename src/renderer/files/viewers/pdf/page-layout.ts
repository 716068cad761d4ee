import type { Size } from '../../../drawing/frame/paint';

export const MIN_SCALE = 0.1;
export const MAX_SCALE = 8;
/** In pixels, between two pages. */
export const PAGE_GAP = 12;
/** In pixels, around all pages. */
export const PAGE_PAD = 16;

/** In pixels. Browsers can't scroll further. */
const MAX_LENGTH = 33_000_000;

export interface Page extends Size {
  /** From 1. */
  pageNumber: number;
  top: number;
}

export interface PageLayout {
  scale: number;
  /** The size of all pages together, with the space around them. */
  width: number;
  height: number;
  pages: readonly Page[];
}

/** A point of a page, which stays the same when pages get another size. */
interface Place {
  index: number;
  /** Fractions of the page's width and height. */
  fx: number;
  fy: number;
  /** How far the point lies beside the page. */
  dx: number;
  dy: number;
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);
export const clampScale = (scale: number) => clamp(scale, MIN_SCALE, MAX_SCALE);

/** Puts pages, whose sizes are those at scale 1, below each other. Without a zoom, the widest one fills the pane. */
export function layOutPages(sizes: readonly Size[], zoom: number | null, paneWidth: number): PageLayout {
  const widest = sizes.reduce((width, size) => Math.max(width, size.width), 0);
  const fit = widest > 0 && paneWidth > 0 ? (paneWidth - 2 * PAGE_PAD) / widest : 1;
  const height = sizes.reduce((height, size) => height + size.height, 0);
  const longest = (MAX_LENGTH - sizes.length * PAGE_GAP) / Math.max(widest, height);
  const scale = Math.min(clampScale(zoom ?? fit), longest);
  let top = PAGE_PAD;
  const pages = sizes.map((size, index) => {
    // In whole pixels, so that no picture is blurred.
    const [width, height] = [Math.round(size.width * scale) || 1, Math.round(size.height * scale) || 1];
    const page = { pageNumber: index + 1, top, width, height };
    top += height + PAGE_GAP;
    return page;
  });
  return {
    scale,
    width: Math.max(paneWidth, Math.round(widest * scale) + 2 * PAGE_PAD),
    height: top - PAGE_GAP + PAGE_PAD,
    pages,
  };
}

/** Returns the index of the last page that begins at `y` or above. */
export const pageAt = ({ pages }: PageLayout, y: number) =>
  Math.max(
    0,
    pages.findLastIndex(({ top }) => top <= y),
  );

export function placeAt(layout: PageLayout, x: number, y: number): Place {
  const index = pageAt(layout, y);
  const { left, top, width, height } = boxOf(layout, index);
  const fx = clamp((x - left) / width, 0, 1);
  const fy = clamp((y - top) / height, 0, 1);
  return { index, fx, fy, dx: x - left - fx * width, dy: y - top - fy * height };
}

export function pointOf(layout: PageLayout, { index, fx, fy, dx, dy }: Place) {
  const { left, top, width, height } = boxOf(layout, index);
  return { x: left + fx * width + dx, y: top + fy * height + dy };
}

function boxOf({ width, pages }: PageLayout, index: number) {
  const page = pages[index] ?? { top: PAGE_PAD, width: 1, height: 1 };
  return { ...page, left: (width - page.width) / 2 };
}
