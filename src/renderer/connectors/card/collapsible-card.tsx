import { type ReactNode, useRef } from 'react';
import { CardFrame } from '../../tools/cards/card-frame';
import { useNonFocusableSubtree } from './use-non-focusable-subtree';

interface CollapsibleCardProps {
  icon: ReactNode;
  /** It is cut to fit into one line. */
  header: string;
  /** Drawn only while the card is open. */
  body: ReactNode;
  isError: boolean;
  /**
   * Whether the card begins closed. If this changes to true, as when the turn ends, the card closes unless its user has
   * opened it.
   */
  collapsed: boolean;
  hasBody?: boolean;
}

/** A card whose content is only for the mouse: Tab goes from header to header. */
export const CollapsibleCard = ({ header, body, ...frame }: CollapsibleCardProps) => (
  <CardFrame title={header} {...frame}>
    <MouseOnly>{body}</MouseOnly>
  </CardFrame>
);

function MouseOnly({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  useNonFocusableSubtree(content);
  return <div ref={content}>{children}</div>;
}
