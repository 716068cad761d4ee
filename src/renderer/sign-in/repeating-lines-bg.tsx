import { useEffect, useRef } from 'react';
import { drawLines } from './draw-lines';

/** The lines behind a gate screen. They move where the user can sign in, and fade out behind the links at the lower edge. */
export function RepeatingLinesBg({ isFlowing = true }: { isFlowing?: boolean }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => drawLines(canvas.current as HTMLCanvasElement, isFlowing), [isFlowing]);
  const fade = isFlowing
    ? 'bg-[radial-gradient(260px_130px_at_calc(100%-80px)_calc(100%-30px),var(--color-brand-ink)_30%,transparent)]'
    : 'bg-[radial-gradient(300px_110px_at_50%_100%,var(--color-brand-ink)_40%,transparent)]';
  return (
    <div aria-hidden="true" className="pointer-events-none absolute inset-0">
      <canvas ref={canvas} className={`size-full ${isFlowing ? 'text-brand-orange/70' : 'text-brand-offwhite/20'}`} />
      <div className={`absolute inset-0 ${fade}`} />
    </div>
  );
}
