/*
 * Notes the ends of a selected range just before React changes the page, and selects it again
 * afterwards if it was lost. React hands the result of the first method to the second as its third
 * argument.
 */
import { Component, type ReactNode } from 'react';

type SelectedEnds = [anchor: Text, anchorOffset: number, focus: Text, focusOffset: number];

/** Keeps the reader's selection when the text within grows. The browser would drop it. */
export class KeptSelection extends Component<{ children: ReactNode }> {
  override getSnapshotBeforeUpdate(): SelectedEnds | null {
    const selection = getSelection();
    if (selection?.type !== 'Range') return null; // "isCollapsed" would lay out the page each time
    const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
    const isInText = anchorNode instanceof Text && focusNode instanceof Text;
    // Within an element, an offset would count child nodes instead of characters.
    return isInText ? [anchorNode, anchorOffset, focusNode, focusOffset] : null;
  }

  override componentDidUpdate(_props: unknown, _state: unknown, ends: SelectedEnds | null) {
    if (!ends) return;
    const [anchor, anchorOffset, focus, focusOffset] = ends;
    const selection = getSelection();
    const hasStayed = selection?.anchorOffset === anchorOffset && selection.focusOffset === focusOffset;
    // Text that was removed or became shorter can't take the old ends, and an offset beyond the
    // length would throw.
    const canStay =
      anchor.isConnected && focus.isConnected && anchorOffset <= anchor.length && focusOffset <= focus.length;
    if (canStay && !hasStayed) selection?.setBaseAndExtent(...ends);
  }

  override render() {
    return this.props.children;
  }
}
