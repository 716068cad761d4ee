// A double click counts once. Its first click may close, send or move something, and the second one then lands on what
// has just come there, for which nobody meant it.

import { isField } from '../../../keys/focused';
import { SETTLE_MS, wasIgnored } from '../../../keys/settled';

type Click = Pick<MouseEvent, 'detail' | 'target'>;

/** What the first of several quick clicks was for, and when it came. */
let first: { part: Element | null; time: number } = { part: null, time: 0 };
/** The `detail` of that click. More than 1 if those before it didn't count. */
let firstDetail = 1;

export const isFirstClick = ({ detail }: Pick<Click, 'detail'>) => detail <= firstDetail;

/** For what sends, answers, ticks, adds or ends: a double click does what a single one does. */
export const asOneClick =
  <OwnClick extends Click>(act: (click: OwnClick) => void) =>
  (click: OwnClick) => {
    if (isFirstClick(click) || takesEachClick(click)) act(click);
  };

/** True for steppers and the like, which people click several times in a row. They say so in `data-click-series`. */
export const takesEachClick = ({ target }: Click) => seriesOf(target as Element) !== undefined;

/**
 * Lets the further clicks of a double click do nothing on another element than the first. Where people click on what takes
 * each other's place, as to close tabs, all of it has the same name in `data-click-series`.
 */
export function dropStrayClicks() {
  let latest = 0;
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    addEventListener(
      type,
      (event) => {
        const { detail, button, target, timeStamp: time } = event;
        if (button !== 0 || !(target instanceof Element)) return;
        if (type === 'mousedown' && (detail === 1 || wasIgnored(latest) || time - first.time >= SETTLE_MS)) {
          first = { part: partAt(seenAt(event, target)), time };
          firstDetail = detail;
        }
        if (isFirstClick(event) || isWrittenIn(target) || isSame(first.part, partAt(target))) {
          if (type === 'click') latest = time;
          return;
        }
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      { capture: true },
    );
  }
}

/** Whether the first click has led into a field. There, the second one only places the caret or selects a word. */
function isWrittenIn(target: Element) {
  const { activeElement: focused } = document;
  return isField(focused) && focused?.contains(target);
}

/**
 * A menu's overlay can't be seen. A click there closes the menu, and the next one may follow at once, but for one on the
 * menu's own button, which would open it again.
 */
function seenAt({ clientX, clientY }: MouseEvent, target: Element) {
  const below = target.matches('[data-see-through]') && document.elementsFromPoint(clientX, clientY)[1];
  return below && !below.closest('[aria-expanded=true]') ? below : target;
}

/** The innermost part of the page that may act on a click. Null for plain text. */
function partAt(target: Element): Element | null {
  const part = target.closest('a, button, input, select, textarea, label, summary, [role], [tabindex]');
  return part instanceof HTMLLabelElement ? (part.control ?? part) : part;
}

function isSame(one: Element | null, other: Element | null) {
  const series = one && seriesOf(one);
  return one === other || Boolean(series && other && series === seriesOf(other));
}

const seriesOf = (part: Element) => part.closest<HTMLElement>('[data-click-series]')?.dataset.clickSeries;
