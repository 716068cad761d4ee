const CORNER = 5;
const POINTS = 48;

/** The paths made so far, by size. Every tile needs two of them whenever it is drawn. */
const clips = new Map<number, string>();

/** The outline of a square whose sides run into round corners without a bend. */
export function squirclePath(size: number): string {
  const radius = size / 2;
  const at = (value: number) => (radius + radius * Math.sign(value) * Math.abs(value) ** (2 / CORNER)).toFixed(2);
  const points = Array.from({ length: POINTS + 1 }, (_, index) => {
    const angle = (index / POINTS) * 2 * Math.PI;
    return `${at(Math.cos(angle))} ${at(Math.sin(angle))}`;
  });
  return `M ${points.join(' L ')} Z`;
}

/** Returns the outline as a value of `clip-path`. */
export function squircleClip(size: number): string {
  const clip = clips.get(size) ?? `path('${squirclePath(size)}')`;
  clips.set(size, clip);
  return clip;
}
