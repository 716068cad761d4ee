/*
 * Records what a page's scripts open and don't close, and measures the page's memory. `watchPage`
 * registers `watch` to run ahead of the page's scripts, then reloads, since a page already loaded
 * would keep its unwrapped functions. Each load starts with empty records, which `heldBy` reads.
 * `weighPage` works over the session that `watchPage` returns.
 */
import type { CDPSession, Page } from 'playwright';
import type { Person } from '../app/page';

interface Held {
  sockets: Map<WebSocket, string>;
  /** By the lines of code that have started them. */
  timers: Map<unknown, string>;
  workers: Set<Worker>;
}

declare global {
  var soakHeld: Held;
}

/** Runs in the page before its own scripts, and records what they open and don't close. */
function watch() {
  const held: Held = { sockets: new Map(), timers: new Map(), workers: new Set() };
  globalThis.soakHeld = held;
  // Drops the error's own line and the frames of `caller` and `noted`, which leaves the wrapper
  // and up to four frames of the code that called it.
  const caller = () => new Error().stack?.split('\n').slice(3, 8).join('\n') ?? '';
  // `extends` is evaluated before the assignment, so it still means the browser's own class.
  globalThis.WebSocket = class extends WebSocket {
    constructor(...args: ConstructorParameters<typeof WebSocket>) {
      super(...args);
      held.sockets.set(this, this.url);
      this.addEventListener('close', () => held.sockets.delete(this));
    }
  };
  globalThis.Worker = class extends Worker {
    constructor(...args: ConstructorParameters<typeof Worker>) {
      super(...args);
      held.workers.add(this);
    }
    override terminate() {
      held.workers.delete(this);
      super.terminate();
    }
  };
  // Taken before they are replaced below, or the wrappers would call themselves.
  const { setTimeout, setInterval, clearTimeout, clearInterval } = window;
  const noted = (id: unknown) => {
    held.timers.set(id, caller());
    return id;
  };
  // One map is enough for both kinds, since timeouts and intervals share their ids in browsers.
  const forget = (clear: (id?: number) => void) => (id?: number) => {
    held.timers.delete(id);
    clear.call(window, id);
  };
  Object.assign(window, {
    setTimeout(task: (...args: unknown[]) => void, delay?: number, ...args: unknown[]) {
      const id = setTimeout.call(
        window,
        () => {
          // A timeout that fires is over, and is forgotten even if `task` throws. Intervals stay
          // until they are cleared.
          held.timers.delete(id);
          task(...args);
        },
        delay,
      );
      return noted(id);
    },
    setInterval: (...args: Parameters<typeof setInterval>) => noted(setInterval.apply(window, args)),
    clearTimeout: forget(clearTimeout),
    clearInterval: forget(clearInterval),
  });
}

/** Reloads the window, and from then on records what it holds open. */
export async function watchPage(person: Person) {
  const session = await person.page.context().newCDPSession(person.page);
  await person.page.addInitScript(watch);
  await person.reload();
  return session;
}

/** Returns what the page's scripts hold open. */
export const heldBy = (page: Page) =>
  page.evaluate(() => ({
    sockets: [...soakHeld.sockets.values()],
    timers: [...soakHeld.timers.values()],
    workers: soakHeld.workers.size,
  }));

/** Returns how much the page holds in memory, without garbage. */
export async function weighPage(session: CDPSession) {
  for (let time = 0; time < 3; time++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { result: prototype } = await session.send('Runtime.evaluate', { expression: 'Object.prototype' });
  // Finds all objects that inherit from `Object.prototype`. The heap was read before, so the
  // resulting array doesn't count towards it.
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: String(prototype.objectId),
    objectGroup: 'weighed',
  });
  const { result: count } = await session.send('Runtime.callFunctionOn', {
    objectId: String(objects.objectId),
    functionDeclaration: 'function () { return this.length; }',
  });
  // The array would otherwise keep all these objects alive, and spoil the next weighing.
  await session.send('Runtime.releaseObjectGroup', { objectGroup: 'weighed' });
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  return { heap: usedSize, objects: Number(count.value), nodes, listeners: jsEventListeners };
}
