import { type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useSharpImage } from '../../../drawing/use-sharp-picture';
import { useWheelZoom } from '../use-wheel-zoom';

const MIN_SCALE = 1 / 32;
const MAX_SCALE = 32;
/** A press that moves farther than this pans the image, and is no click. */
const DRAG_CLICK_SLOP_PX = 4;

/** The point of the image that stays under a point of the window while the scale changes. */
interface Anchor {
  /** Fractions of the image's width and height. */
  fx: number;
  fy: number;
  clientX: number;
  clientY: number;
}

/** Zooms and pans an image in a scroll box. The image is to have the `src` that is returned. */
export function useImageZoom(src: string) {
  const containerRef = useRef<HTMLDivElement>(null);
  const imgRef = useRef<HTMLImageElement>(null);
  /** The scale relative to the natural size. Null fits the image into the window. */
  const [scale, setScale] = useState<number | null>(null);
  const [naturalWidth, setNaturalWidth] = useState(0);
  const [pannable, setPannable] = useState(false);
  const [dragging, setDragging] = useState(false);
  const anchor = useRef<Anchor>(null);
  const gesture = useRef<{ pointerId: number; x: number; y: number; startX: number; startY: number }>(null);
  const didDrag = useRef(false);

  const zoomTo = (next: number, clientX: number, clientY: number) => {
    const { left, top, width, height } = imgRef.current?.getBoundingClientRect() ?? new DOMRect();
    if (width === 0 || height === 0) return;
    anchor.current = { fx: (clientX - left) / width, fy: (clientY - top) / height, clientX, clientY };
    setScale(next);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: it changes the layout
  useLayoutEffect(() => {
    if (!anchor.current || !imgRef.current) return;
    const { fx, fy, clientX, clientY } = anchor.current;
    const { left, top, width, height } = imgRef.current.getBoundingClientRect();
    containerRef.current?.scrollBy(left + fx * width - clientX, top + fy * height - clientY);
    anchor.current = null;
  }, [scale]);

  useEffect(() => {
    const { current: box } = containerRef;
    const { current: image } = imgRef;
    if (!box || !image) return;
    const sizes = new ResizeObserver(() =>
      setPannable(box.scrollWidth > box.clientWidth || box.scrollHeight > box.clientHeight),
    );
    sizes.observe(box);
    sizes.observe(image);
    return () => sizes.disconnect();
  }, []);

  useWheelZoom(containerRef, (factor, { clientX, clientY }) => {
    const width = imgRef.current?.getBoundingClientRect().width ?? 0;
    if (width === 0 || naturalWidth === 0) return;
    const current = width / naturalWidth;
    const next = Math.max(Math.min(MIN_SCALE, current), current * factor);
    zoomTo(Math.min(MAX_SCALE, next), clientX, clientY);
  });

  const endGesture = ({ pointerId }: PointerEvent) => {
    if (gesture.current?.pointerId !== pointerId) return;
    gesture.current = null;
    setDragging(false);
  };

  return {
    src: useSharpImage(src, imgRef),
    containerRef,
    imgRef,
    zoomedWidth: scale === null ? undefined : naturalWidth * scale,
    pannable,
    dragging,
    toggleNaturalSize(clientX: number, clientY: number) {
      if (scale !== null) setScale(null);
      else if (naturalWidth > 0) zoomTo(1, clientX, clientY);
    },
    onImgLoad: () => setNaturalWidth(imgRef.current?.naturalWidth ?? 0),
    /** Whether the latest press panned. */
    wasDrag: () => didDrag.current,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      didDrag.current = false;
      if (event.button !== 0 || !pannable) return;
      const { pointerId, clientX: x, clientY: y } = event;
      gesture.current = { pointerId, x, y, startX: x, startY: y };
      event.currentTarget.setPointerCapture(pointerId);
      setDragging(true);
    },
    onPointerMove({ pointerId, clientX, clientY }: PointerEvent) {
      const { current: pan } = gesture;
      if (pan?.pointerId !== pointerId) return;
      if (Math.abs(clientX - pan.startX) + Math.abs(clientY - pan.startY) > DRAG_CLICK_SLOP_PX) didDrag.current = true;
      containerRef.current?.scrollBy(pan.x - clientX, pan.y - clientY);
      Object.assign(pan, { x: clientX, y: clientY });
    },
    onPointerUp: endGesture,
    onPointerCancel: endGesture,
  };
}
