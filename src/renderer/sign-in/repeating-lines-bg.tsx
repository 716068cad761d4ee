import { useEffect, useRef } from 'react';
import { drawLines } from './draw-lines';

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
