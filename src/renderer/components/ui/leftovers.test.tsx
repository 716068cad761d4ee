/*
 * Opens and closes a tooltip, a menu and a hover card again and again, and checks that the page
 * doesn't fill up with what they leave behind. `watchPage` wraps the browser's functions for
 * listeners and timers, so it has to run before the scene is rendered. The counts after ten rounds
 * are the measure for those after a hundred, so what is set up once and then kept doesn't matter.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tooltip } from './hover-details/tooltip';
import { useHoverDetail } from './hover-details/use-hover-detail';
import { ContextMenu, useContextMenu } from './menus/context-menu';
import { Dropdown } from './menus/dropdown';

/** Counts what the page has: elements, listeners on objects that outlive a component, and running timers. */
function watchPage() {
  const listeners = new Set<string>();
  // Numbers stand for objects in the keys below, and the weak map doesn't itself keep those
  // objects alive.
  const ids = new WeakMap<object, number>();
  let lastId = 0;
  const nameOf = (thing: object) => {
    if (!ids.has(thing)) ids.set(thing, ++lastId);
    return ids.get(thing);
  };
  const timers = new Set<unknown>();
  // The browser tells listeners apart by target, type, function and capture, so adding the same
  // one twice counts once here too.
  const key = (target: unknown, [type, listener, options]: unknown[]) =>
    `${nameOf(target as object)} ${type} ${nameOf(listener as object)} ${typeof options === 'object' ? ((options as AddEventListenerOptions)?.capture ?? false) : (options ?? false)}`;
  // The real functions are taken before they are replaced, or the replacements would call
  // themselves.
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  vi.spyOn(EventTarget.prototype, 'addEventListener').mockImplementation(function (this: EventTarget, ...args) {
    // Listeners on other elements aren't counted, since they can go away together with their
    // element.
    if (this === window || this === document || this === document.body) listeners.add(key(this, args));
    return addEventListener.apply(this, args);
  });
  vi.spyOn(EventTarget.prototype, 'removeEventListener').mockImplementation(function (this: EventTarget, ...args) {
    listeners.delete(key(this, args));
    return removeEventListener.apply(this, args);
  });
  const { setTimeout: set, clearTimeout: clear } = window;
  vi.spyOn(window, 'setTimeout').mockImplementation(((act: () => void, delay?: number) => {
    const timer = set(() => {
      // A timer that has fired is no longer running, even though nobody clears it.
      timers.delete(timer);
      act();
    }, delay);
    timers.add(timer);
    return timer;
  }) as never);
  vi.spyOn(window, 'clearTimeout').mockImplementation((timer) => {
    timers.delete(timer);
    clear(timer as number);
  });
  return () => ({
    elements: document.querySelectorAll('*').length,
    listeners: listeners.size,
    timers: timers.size,
  });
}

function Row() {
  const { anchorRef, onMouseEnter, onMouseLeave, popup } = useHoverDetail('Detail', 100, 200, 0);
  return (
    <div role="none" ref={anchorRef} onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave}>
      Row
      {popup}
    </div>
  );
}

function Scene() {
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  return (
    <>
      <Tooltip message="Tip">
        <button type="button" onClick={(event) => showContextMenu(event, [{ label: 'Entry' }])}>
          Menu
        </button>
      </Tooltip>
      {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
      <Dropdown triggerLabel="Dropdown">
        <Row />
      </Dropdown>
    </>
  );
}

test('a hundred tooltips, menus and hover cards leave as much behind as ten', async () => {
  const count = watchPage();
  await render(<Scene />);
  const find = (text: string) => page.getByText(text, { exact: true }).query() as HTMLElement | null;
  const appears = (text: string) => vi.waitUntil(() => find(text), { interval: 1 });
  const vanishes = (text: string) => vi.waitUntil(() => !find(text), { interval: 1 });
  const move = (type: 'over' | 'out', element: HTMLElement) => {
    // React derives entering and leaving from the "over" and "out" events that bubble, and
    // `relatedTarget` tells it where the pointer came from or went.
    for (const device of ['pointer', 'mouse'])
      element.dispatchEvent(new PointerEvent(device + type, { bubbles: true, relatedTarget: document.body }));
  };
  const pressEscape = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

  const openAndCloseAll = async () => {
    move('over', await appears('Menu'));
    await appears('Tip');
    move('out', await appears('Menu'));
    // Each step waits for the last one to show, so that no round skips an opening or closing.
    await vanishes('Tip');
    (await appears('Menu')).click();
    await appears('Entry');
    pressEscape();
    await vanishes('Entry');
    (await appears('Dropdown')).click();
    move('over', await appears('Row'));
    await appears('Detail');
    pressEscape();
    await vanishes('Detail');
  };
  const repeat = async (times: number) => {
    for (let time = 0; time < times; time++) await openAndCloseAll();
    return count();
  };
  // These ten rounds also take in whatever is created on first use.
  const { elements, listeners, timers } = await repeat(10);
  await repeat(90);
  // What goes by itself may still be there for a moment.
  const hasMore = () => count().elements > elements || count().listeners > listeners || count().timers > timers;
  await expect.poll(hasMore).toBe(false);
  // Were no listener counted at all, the comparison above would hold without proving anything.
  expect(listeners).toBeGreaterThan(0);
});
