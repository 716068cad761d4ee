import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { useEffect, useRef } from 'react';
import { useNearViewport } from '../../../components/ui/near-viewport';
import { drawPageInTurn } from './draw-page-in-turn';

/** A page is drawn again once its size hasn't changed for this long. Until then, the old picture is stretched. */
const REST_MS = 100;

interface PagePictureProps {
  doc: PDFDocumentProxy;
  pageNumber: number;
  scale: number;
  /** The part of the page, in pixels of the window. */
  x: number;
  y: number;
  width: number;
  height: number;
  /** Pixels of the picture per pixel of the window. */
  ratio: number;
}

/** A page, or a part of it. */
export function PagePicture({ doc, pageNumber, scale, x, y, width, height, ratio }: PagePictureProps) {
  const frame = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const { current: element } = frame;
    if (!element) return;
    const end = new AbortController();
    const { signal } = end;
    const draw = async (page: PDFPageProxy) => {
      const canvas = document.createElement('canvas');
      canvas.width = Math.round(width * ratio);
      canvas.height = Math.round(height * ratio);
      const viewport = page.getViewport({ scale: scale * ratio, offsetX: -x * ratio, offsetY: -y * ratio });
      const drawing = page.render({ canvas, viewport });
      signal.addEventListener('abort', () => drawing.cancel());
      await drawing.promise;
      if (!signal.aborted) replacePicture(element, canvas);
    };
    const begin = () => drawPageInTurn({ element, doc, pageNumber, draw, signal });
    const timer = setTimeout(begin, element.firstChild ? REST_MS : 0);
    return () => {
      clearTimeout(timer);
      end.abort();
    };
  }, [doc, pageNumber, scale, x, y, width, height, ratio]);

  useEffect(() => {
    const { current: element } = frame;
    return () => void (element && replacePicture(element));
  }, []);

  return <div ref={frame} className="absolute *:block *:size-full" style={{ left: x, top: y, width, height }} />;
}

/** Replaces the old picture, and frees its memory at once. */
function replacePicture(frame: HTMLElement, ...next: HTMLCanvasElement[]) {
  const { firstChild: old } = frame;
  frame.replaceChildren(...next);
  if (old instanceof HTMLCanvasElement) old.width = old.height = 0;
}

/** A part of a large page, drawn while it is near. */
export function PageDetail(props: PagePictureProps) {
  const [watched, isNear] = useNearViewport();
  const { x, y, width, height } = props;
  return (
    <>
      <div ref={watched} className="absolute" style={{ left: x, top: y, width, height }} />
      {isNear && <PagePicture {...props} />}
    </>
  );
}
