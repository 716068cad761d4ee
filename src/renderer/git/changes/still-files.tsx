import { Component, createRef, type ReactNode } from 'react';
import { keepPlace } from '../keep-place';

interface Place {
  file: HTMLElement;
  /**
   * The distance from the list's top. The file may scroll the window itself, to keep the line that is being edited in
   * place.
   */
  top: number;
  /** The files that may get the focus if this one goes, the best first. */
  others: HTMLElement[];
}

/**
 * Keeps the file that has the focus, or is under the pointer, in its place when others come or go above it. Without
 * either, the browser's scroll anchoring keeps the place. When the file with the focus goes, the next one gets it.
 */
export class StillFiles extends Component<{ children: ReactNode }> {
  private readonly list = createRef<HTMLDivElement>();

  override getSnapshotBeforeUpdate(): Place | null {
    const { current: list } = this.list;
    if (!list) return null;
    const files = [...list.querySelectorAll<HTMLElement>('[data-changed-file]')];
    const focused = files.findIndex((one) => one.contains(document.activeElement));
    const file = files[focused] ?? files.find((one) => one.matches(':hover'));
    if (!file) return null;
    const others = focused < 0 ? [] : [...files.slice(focused + 1), ...files.slice(0, focused).reverse()];
    return { file, top: topOf(file) - topOf(list), others };
  }

  override componentDidUpdate(_props: unknown, _state: unknown, place: Place | null) {
    if (!place) return;
    const { file, top, others } = place;
    const { current: list } = this.list;
    if (file.isConnected && list) keepPlace(file, topOf(list) + top);
    else
      others
        .find(({ isConnected }) => isConnected)
        ?.querySelector('button')
        ?.focus({ preventScroll: true });
  }

  override render() {
    return <div ref={this.list}>{this.props.children}</div>;
  }
}

const topOf = (element: Element) => element.getBoundingClientRect().top;
