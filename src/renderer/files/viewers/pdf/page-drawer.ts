import type { DrawingFrame } from '../../../drawing/drawing-frame';

interface Drawing {
  /** Where it will show. */
  element: Element;
  pageNumber: number;
  draw(frame: DrawingFrame): Promise<void>;
  /** Aborted when it isn't needed any more. */
  signal: AbortSignal;
}

/** Draws one thing after the other in the frame that has a document open: first what is nearest to the window's middle. */
export class PageDrawer {
  private readonly waiting = new Set<Drawing>();
  private isDrawing = false;

  constructor(private readonly frame: DrawingFrame) {}

  draw(drawing: Drawing) {
    this.waiting.add(drawing);
    drawing.signal.addEventListener('abort', () => this.waiting.delete(drawing));
    if (!this.isDrawing) void this.drawAll();
  }

  private async drawAll() {
    this.isDrawing = true;
    while (this.waiting.size > 0) {
      const [next] = [...this.waiting].sort((a, b) => distance(a) - distance(b)) as [Drawing];
      this.waiting.delete(next);
      const aborted = new Promise((resolve) => next.signal.addEventListener('abort', resolve));
      await Promise.race([this.drawOne(next), aborted]);
    }
    this.isDrawing = false;
  }

  /** What can't be drawn stays blank. */
  private async drawOne({ pageNumber, draw, signal }: Drawing) {
    try {
      await draw(this.frame);
    } catch (error) {
      if (!signal.aborted) console.error('[PdfViewer] page render failed', pageNumber, error);
    }
  }
}

function distance({ element }: Drawing) {
  const { top, bottom } = element.getBoundingClientRect();
  return Math.abs(top + bottom - innerHeight);
}
