import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Tooltip } from '../../src/renderer/components/ui/hover-details/tooltip';
import { least } from './bench-row';

const RUNS = 21;
const ANCHORS = Array.from({ length: 2000 }, (_, index) => `Anchor ${index}`);

const anchorFor = (name: string) => (
  <button key={name} type="button">
    {name}
  </button>
);

/** Returns the milliseconds that it takes to mount and lay out buttons, alone and each in a tooltip. */
export default function measure() {
  const times: { bare: number; tooltips: number }[] = [];
  for (let run = 0; run < RUNS; run++)
    times.push({
      bare: timeMount(ANCHORS.map(anchorFor)),
      tooltips: timeMount(
        ANCHORS.map((name) => (
          <Tooltip key={name} message={name}>
            {anchorFor(name)}
          </Tooltip>
        )),
      ),
    });
  return { bare: least(times.map(({ bare }) => bare)), tooltips: least(times.map(({ tooltips }) => tooltips)) };
}

function timeMount(content: ReactNode) {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  globalThis.gc?.(); // so that garbage of earlier runs isn't collected in this one
  const start = performance.now();
  flushSync(() => root.render(content));
  place.getBoundingClientRect();
  const time = performance.now() - start;
  root.unmount();
  place.remove();
  return time;
}
