import type { ShellWindow } from '@vorn/shell/shell';
import { type Bridge, emit, onPageEnd } from './bridge';

/** Has the pages draw the SVGs of other sites and of this machine's files that they are about to show. */
export class OutsideDrawings {
  readonly #waiting = new Map<number, (drawn: Uint8Array | null) => void>();
  #count = 0;

  listen(bridge: Bridge) {
    bridge.listen('svgDrawn', (_page, id, drawn) => this.#waiting.get(id)?.(drawn));
  }

  async draw(page: ShellWindow, url: string, svg: Uint8Array): Promise<Uint8Array | null> {
    const id = ++this.#count;
    let stopWatching = () => {};
    const drawn = new Promise<Uint8Array | null>((resolve) => {
      this.#waiting.set(id, resolve);
      stopWatching = onPageEnd(page, () => resolve(null));
    });
    emit(page, 'onDrawSvg', { id, url, svg: new Uint8Array(svg) });
    return drawn.finally(() => {
      this.#waiting.delete(id);
      stopWatching();
    });
  }
}
