import { Component, createRef, type ReactNode } from 'react';
import { keepPlace } from '../keep-place';

interface Place {
  file: HTMLElement;
  top: number;
  /** Where the focus may go from there, the best first. */
  others: HTMLElement[];
}

/**
 * Keeps the file that has the focus, or the pointer on it, in its place when others come or go above it. For who only
 * reads, the browser does. When a file goes that had the focus, the next one gets it.
 */
export class StillFiles extends Component<{ children: ReactNode }> {
  private readonly list = createRef<HTMLDivElement>();

  override getSnapshotBeforeUpdate(): Place | null {
    const files = [...(this.list.current?.querySelectorAll<HTMLElement>('[data-changed-file]') ?? [])];
    const focused = files.findIndex((file) => file.contains(document.activeElement));
    const file = files[focused] ?? files.find((one) => one.matches(':hover'));
    if (!file) return null;
    const others = focused < 0 ? [] : [...files.slice(focused + 1), ...files.slice(0, focused).reverse()];
    return { file, top: file.getBoundingClientRect().top, others };
  }

  override componentDidUpdate(_props: unknown, _state: unknown, place: Place | null) {
    if (!place) return;
    const { file, top, others } = place;
    if (file.isConnected) keepPlace(file, top);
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
