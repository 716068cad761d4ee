import type { Briefing } from '@vorn/gateway-api/dashboard';
import { memo, useMemo } from 'react';
import { hasLongWord } from '../../components/ui/long-word';
import { CitationContext } from '../../markdown/citations/citation-context';
import { renderInline } from './inline/render-inline';

/** What the agent tells of the day. */
export const Lede = memo(function Lede({ lede, citations }: Pick<Briefing, 'lede' | 'citations'>) {
  const registry = useMemo(() => new Map(citations.map((citation) => [citation.id, citation])), [citations]);
  const paragraphs = lede.split('\n\n').filter((paragraph) => paragraph.trim());
  return (
    <CitationContext value={registry}>
      <div
        className={`text-large text-muted wrap-anywhere [&>p]:indent-4 [&>p+p]:pt-1.5 ${hasLongWord(lede) ? 'letters-apart' : ''}`}
      >
        {paragraphs.map((paragraph, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: paragraphs never move
          <p key={index}>{renderInline(paragraph)}</p>
        ))}
      </div>
    </CitationContext>
  );
});
