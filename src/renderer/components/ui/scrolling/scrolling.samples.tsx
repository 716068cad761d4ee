import { useRef, useState } from 'react';
import { Line } from '../../../gallery/line';
import { FadingScrollbar } from './fading-scrollbar';
import { useDragReorder } from './use-drag-reorder';
import { useMarquee } from './use-marquee';

export const title = 'Scrolling and order';

const LINES = Array.from({ length: 24 }, (_, index) => `Line ${index + 1} of what the tests printed`);
const TABS = ['Overview', 'hold.ts', 'Changes', 'History'];
const TAB_PX = 74;

export default function ScrollingSamples() {
  return (
    <>
      <ScrollBox />
      <Reorder />
      <Marquee />
    </>
  );
}

function ScrollBox() {
  const box = useRef<HTMLDivElement>(null);
  return (
    <div className="rounded-card border-line-faint bg-popover-bg relative w-full border">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: so that keys scroll it */}
      <section ref={box} tabIndex={0} aria-label="Output" className="scroll-mask-y h-36 overflow-y-auto p-3">
        {LINES.map((line) => (
          <p key={line} className="text-small font-mono">
            {line}
          </p>
        ))}
      </section>
      <FadingScrollbar scrollRef={box} interactive />
    </div>
  );
}

function Reorder() {
  const [ids, setIds] = useState(TABS);
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids,
    itemSize: TAB_PX,
    onReorder: (id, targetId) => setIds(ids.filter((other) => other !== id).toSpliced(ids.indexOf(targetId), 0, id)),
  });
  return (
    <div className="flex">
      {ids.map((id) => (
        <div
          key={id}
          onPointerDown={(event) => beginDrag(id, event)}
          style={{ ...styleFor(id), width: TAB_PX }}
          className="relative cursor-grab pr-1.5"
        >
          <div
            className={`h-button rounded-medium text-normal flex items-center justify-center ${id === draggingId ? 'bg-surface-modal text-highlight shadow-popover' : 'bg-surface-active text-muted'}`}
          >
            {id}
          </div>
        </div>
      ))}
    </div>
  );
}

function Marquee() {
  const { trackRef, startMarquee, endMarquee } = useMarquee();
  return (
    <Line label="too long">
      <div
        onPointerEnter={startMarquee}
        onPointerLeave={endMarquee}
        className="h-row rounded-medium hover:bg-surface-hover hover:text-highlight text-medium flex w-50 items-center px-2"
      >
        <div className="faded-line">
          <div ref={trackRef} dir="auto">
            Compare three calendar libraries for the booking page
          </div>
        </div>
      </div>
    </Line>
  );
}
