import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useMarkdownSources } from '../store/markdown-context';
import { inlineLinkProps, useReferenceTarget } from './open-reference';
import { PreviewCard } from './preview-card';

interface ReferenceChipProps {
  kind: string;
  refKey?: string;
  url: string;
  title: string;
  icon: ReactNode;
  label: string;
  /** What shows while the pointer is on the chip. */
  card: ReactNode;
  cardWidth: number;
}

/** A cited thing within running text. */
export function ReferenceChip({ kind, refKey, url, title, icon, label, card, cardWidth }: ReferenceChipProps) {
  const target = useReferenceTarget(kind, refKey, url, title || label);
  const { warmReference } = useMarkdownSources();
  useEffect(() => {
    if (refKey) warmReference(`${kind}:${refKey}`);
  }, [warmReference, kind, refKey]);
  const [isHovered, setHovered] = useState(false);
  const chip = useRef<HTMLSpanElement>(null);
  return (
    <>
      <span
        ref={chip}
        data-citation={kind}
        {...inlineLinkProps(target)}
        onPointerEnter={() => setHovered(true)}
        onPointerLeave={() => setHovered(false)}
        onPointerDown={() => setHovered(false)} // it may open a menu, which the card would cover
        // The invisible letter is for brackets before the chip: a line could end between them and the icon.
        className={String.raw`whitespace-nowrap before:content-['\200c'] ${target ? 'duration-hover hover:text-highlight cursor-pointer transition-colors' : ''}`}
      >
        <span className="relative bottom-px inline-block align-middle leading-none *:align-top">{icon}</span>
        <span className="ml-1">{label}</span>
      </span>
      {isHovered && (
        <PreviewCard anchor={chip} placement="bottom-start" width={cardWidth}>
          {card}
        </PreviewCard>
      )}
    </>
  );
}
