import { useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../components/ui/motion/reduced-motion';

/** The moving lines behind the sign-in card. They fade out behind the logo in the corner. */
export function RepeatingLinesBg() {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => drawLines(canvas.current as HTMLCanvasElement), []);
  return (
    <div aria-hidden="true" className="pointer-events-none absolute inset-0">
      <canvas ref={canvas} className="text-brand-orange/70 size-full" />
      <div className="absolute inset-0 bg-[radial-gradient(260px_130px_at_calc(100%-80px)_calc(100%-30px),var(--color-brand-ink)_30%,transparent)]" />
    </div>
  );
}

const DASH = 6;
const PERIOD = 2 * DASH;
/** About 30 frames a second. The dashes move by less than half a pixel in each. */
const FRAME_MS = 30;

/**
 * Draws the lines over the whole canvas, in its text colour, and moves their dashes by one period a second. Returns a
 * function that stops them. An SVG that moves like this keeps a processor core busy where there is no graphics card.
 */
function drawLines(canvas: HTMLCanvasElement): () => void {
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
  size.observe(canvas, { box: 'device-pixel-content-box' }); // a display of another scale changes only that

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

// The lines of a current that flows around an elliptic obstacle in the middle of the window. The flow around a circle
// has a closed formula, so the lines are first calculated for a circle, and then squeezed until the circle is the
// ellipse.

const DRAWING = { width: 1300, height: 940 };
const CENTRE = { x: DRAWING.width / 2, y: DRAWING.height / 2 };

const COUNT = 32;
/** The distance between two lines far from the obstacle. */
const DISTANCE = 1500 / COUNT;
const ELLIPSE = { a: 304, b: 262 };
const RADIUS = (ELLIPSE.a + ELLIPSE.b) / 2;
const SQUEEZE = (ELLIPSE.a ** 2 - ELLIPSE.b ** 2) / 4;
const TILT = -0.32;
/** How far the lines reach to the left and right of the centre. They end outside the drawing even when tilted. */
const REACH = 1100;
const STEP = 44;

type Point = readonly [x: number, y: number];

/** Returns the lines as SVG path data, from the top to the bottom. */
function streamlines(): string[] {
  return Array.from({ length: COUNT }, (_, index) => smoothPath(streamline((index - (COUNT - 1) / 2) * DISTANCE)));
}

/** `level` is the line's height far from the obstacle. */
function streamline(level: number): Point[] {
  const points: Point[] = [];
  for (let x = -REACH; x <= REACH; x += STEP) points.push(placed(x, Math.sign(level) * heightAt(x, Math.abs(level))));
  return points;
}

/** Solves y · (1 − r² / (x² + y²)) = level for the y outside of the circle. */
function heightAt(x: number, level: number): number {
  let low = Math.sqrt(Math.max(0, RADIUS ** 2 - x ** 2));
  let high = level + RADIUS * 2;
  while (high - low > 0.01) {
    const y = (low + high) / 2;
    if (y * (1 - RADIUS ** 2 / (x ** 2 + y ** 2)) < level) low = y;
    else high = y;
  }
  return low;
}

/** Moves a point of the flow around the circle to its place in the flow around the tilted ellipse. */
function placed(x: number, y: number): Point {
  const squeeze = SQUEEZE / (x ** 2 + y ** 2);
  const [wide, flat] = [x + x * squeeze, y - y * squeeze];
  const [cos, sin] = [Math.cos(TILT), Math.sin(TILT)];
  return [CENTRE.x + wide * cos - flat * sin, CENTRE.y + wide * sin + flat * cos];
}

/** A curve through all the points: at each, it runs parallel to the line between its neighbours. */
function smoothPath(points: readonly Point[]): string {
  const at = (index: number) => points[Math.min(Math.max(index, 0), points.length - 1)] as Point;
  const text = (...numbers: number[]) => numbers.map((number) => number.toFixed(1)).join(' ');
  const curves = points.slice(1).map((end, index) => {
    const [before, start, after] = [at(index - 1), at(index), at(index + 2)];
    const leave = [start[0] + (end[0] - before[0]) / 6, start[1] + (end[1] - before[1]) / 6] as const;
    const arrive = [end[0] - (after[0] - start[0]) / 6, end[1] - (after[1] - start[1]) / 6] as const;
    return `C${text(...leave, ...arrive, ...end)}`;
  });
  return `M${text(...at(0))}${curves.join('')}`;
}
