import { useState } from 'react';
import { DRAWING, streamlines } from './streamlines';

/** How far each line's dashes are ahead of those of the line above, in all. */
const STAGGER_SECONDS = 8;

/** The lines behind a gate screen. They flow where there is a way on, and leave room for what stands at the lower edge. */
export function RepeatingLinesBg({ isFlowing = true }: { isFlowing?: boolean }) {
  const [lines] = useState(streamlines);
  const look = isFlowing
    ? 'stroke-brand-orange/70 mask-[radial-gradient(260px_130px_at_calc(100%-80px)_calc(100%-30px),transparent_30%,#000)]'
    : 'stroke-brand-offwhite/20 mask-[radial-gradient(300px_110px_at_50%_100%,transparent_40%,#000)]';
  return (
    <svg
      viewBox={`0 0 ${DRAWING.width} ${DRAWING.height}`}
      preserveAspectRatio="xMidYMid slice"
      aria-hidden="true"
      fill="none"
      strokeDasharray="6 6"
      className={`pointer-events-none absolute inset-0 size-full ${look}`}
    >
      {lines.map((line, index) => (
        <path
          key={line}
          d={line}
          vectorEffect="non-scaling-stroke"
          className={isFlowing ? 'motion-safe:animate-[crawl_1s_linear_infinite]' : ''}
          style={{ animationDelay: `${(-STAGGER_SECONDS * index) / lines.length}s` }}
        />
      ))}
    </svg>
  );
}
