// A double click counts once. Its first click may close, send or move something, and the second one then lands on what
// has just come there, for which nobody meant it.

import { isField } from '../../../keys/focused';
import { isFirstClick } from '../../../keys/settled';

type Click = Pick<MouseEvent, 'detail' | 'target'>;

/** For what sends, answers, ticks, adds or ends: a double click does what a single one does. */
export const asOneClick =
  <OwnClick extends Click>(act: (click: OwnClick) => void) =>
  (click: OwnClick) => {
    if (takesEachClick(click) || isFirstClick(click)) act(click);
  };

/** True for steppers and the like, which people click several times in a row. They say so in `data-click-series`. */
export const takesEachClick = ({ target }: Click) => seriesOf(target as Element) !== undefined;

/**
 * Lets the further clicks of a double click do nothing on another element than the first. Where people click on what takes
 * each other's place, as to close tabs, all of it has the same name in `data-click-series`.
 */
export function dropStrayClicks() {
  let first: Aim | null = null;
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    addEventListener(
      type,
      (event) => {
        const { detail, button, target } = event;
        if (button !== 0 || !(target instanceof Element)) return;
        if (detail === 1 && type === 'mousedown') first = aimAt(seenAt(event, target));
        if (detail < 2 || isWrittenIn(target) || isSame(first, partAt(target))) return;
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

/** What people aimed at, and what stood around it then. */
interface Aim {
  /** Up to the page, from the inside out. */
  way: readonly Element[];
  neighbours: WeakSet<Element>;
}

function aimAt(target: Element): Aim {
  const way = wayFrom(partAt(target));
  return { way, neighbours: new WeakSet(way.flatMap(({ children }) => [...children])) };
}

const PARTS = 'a, button, input, select, textarea, label, summary, [role], [tabindex]';

/** The innermost part of the page that may act on a click, or that holds plain text. */
function partAt(target: Element): Element | null {
  const part = target.closest(PARTS);
  return part instanceof HTMLLabelElement ? (part.control ?? part) : part;
}

function wayFrom(part: Element | null): Element[] {
  const way: Element[] = [];
  for (let element = part; element; element = element.parentElement) way.push(element);
  return way;
}

function isSame(first: Aim | null, part: Element | null): boolean {
  const aimed = first?.way[0] ?? null;
  if (aimed === part) return true;
  if (!first || !aimed || !part) return false;
  const series = seriesOf(aimed);
  return series ? series === seriesOf(part) : isDrawnAnew(first, part);
}

const seriesOf = (part: Element) => part.closest<HTMLElement>('[data-click-series]')?.dataset.clickSeries;

/** Whether the part has come in place of the one aimed at, and is the same to its user. */
function isDrawnAnew({ way, neighbours }: Aim, part: Element): boolean {
  const newWay = wayFrom(part);
  const kept = newWay.findIndex((element) => way.includes(element));
  const drawn = newWay.slice(0, kept);
  const gone = way.slice(0, way.indexOf(newWay[kept] as Element));
  const [top, goneTop] = [drawn.at(-1), gone.at(-1)];
  const hasReplaced = top && goneTop && !goneTop.isConnected && !neighbours.has(top);
  return Boolean(hasReplaced) && wordsOf(drawn) === wordsOf(gone);
}

/** What each element is, and what the innermost one says. */
const wordsOf = (way: readonly Element[]) =>
  [way[0]?.textContent, ...way.map(({ localName, role, ariaLabel }) => [localName, role, ariaLabel])].join();
