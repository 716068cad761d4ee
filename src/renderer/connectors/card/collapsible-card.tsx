import { type ReactNode, useRef } from 'react';
import { CardFrame } from '../../tools/cards/card-frame';
import { useNonFocusableSubtree } from './use-non-focusable-subtree';

interface CollapsibleCardProps {
  icon: ReactNode;
  /** Of any length. */
  header: string;
  /** Drawn only while the card is open. */
  body: ReactNode;
  isError: boolean;
  /** It begins closed, and closes when its turn is over unless its user opened it. */
  collapsed: boolean;
  hasBody?: boolean;
}

/** A card that is read and clicked with the mouse: Tab goes from header to header. */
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
