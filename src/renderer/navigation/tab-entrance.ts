import { prefersReducedMotion } from '../components/ui/motion/reduced-motion';

let tabStripEl: HTMLElement | null = null;
let entrances: Animation[] = [];

export function registerTabStripEl(element: HTMLElement | null) {
  tabStripEl = element;
}

/** Lets the tabs of a newly shown group slide in, one after the other. */
export function playGroupSwitch() {
  for (const entrance of entrances) entrance.cancel();
  if (prefersReducedMotion()) return;
  const parts = [...(tabStripEl?.children ?? [])].flatMap((part) =>
    part.role === 'tablist' ? [...part.children] : part,
  );
  entrances = parts.map((part, index) =>
    part.animate([{ opacity: 0, transform: 'translateX(-12px)' }, {}], {
      duration: 180,
      delay: index * 35,
      easing: 'cubic-bezier(0.22, 0.61, 0.36, 1)',
      fill: 'backwards',
    }),
  );
}
