import { prefersReducedMotion } from '../components/ui/motion/reduced-motion';
import { DRAWING, streamlines } from './streamlines';

const DASH = 6;
const PERIOD = 2 * DASH;
/** About 30 frames a second. The dashes move by less than half a pixel in each. */
const FRAME_MS = 30;

/**
 * Draws the lines over the whole canvas, in its text colour, and moves their dashes by one period a second. Returns a
 * function that stops them. An SVG that moves like this keeps a processor core busy where there is no graphics card.
 */
export function drawLines(canvas: HTMLCanvasElement): () => void {
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  const outlines = streamlines().map((line) => new Path2D(line));
  let lines: Path2D[] = [];
  let drawnAt = 0;

  const draw = () => {
    pen.clearRect(0, 0, canvas.width, canvas.height);
    pen.strokeStyle = getComputedStyle(canvas).color;
    pen.setLineDash([DASH, DASH]);
    lines.forEach((line, index) => {
      pen.lineDashOffset = -PERIOD * (drawnAt / 1000 + index / 4); // so that neighbours don't move in step
      pen.stroke(line);
    });
  };

  /** Scales the lines until they cover the canvas. What lies outside is cut off, and the lines don't get thicker. */
  const fit = () => {
    const { clientWidth, clientHeight } = canvas;
    canvas.width = clientWidth * devicePixelRatio;
    canvas.height = clientHeight * devicePixelRatio;
    pen.scale(devicePixelRatio, devicePixelRatio);
    const place = new DOMMatrix()
      .translate(clientWidth / 2, clientHeight / 2)
      .scale(Math.max(clientWidth / DRAWING.width, clientHeight / DRAWING.height))
      .translate(-DRAWING.width / 2, -DRAWING.height / 2);
    lines = outlines.map((outline) => {
      const line = new Path2D();
      line.addPath(outline, place);
      return line;
    });
    draw();
  };
  const size = new ResizeObserver(fit);
  size.observe(canvas);

  let frame = 0;
  const flow = (now: number) => {
    frame = requestAnimationFrame(flow);
    if (now - drawnAt < FRAME_MS || prefersReducedMotion()) return;
    drawnAt = now;
    draw();
  };
  frame = requestAnimationFrame(flow);
  return () => {
    size.disconnect();
    cancelAnimationFrame(frame);
  };
}
