import { memo } from 'react';
import { hasLongWord } from '../../components/ui/long-word';
import { renderInline } from './inline/render-inline';

/** The text in which the agent sums up the day. */
export const Lede = memo(function Lede({ text }: { text: string }) {
  const paragraphs = text.split('\n\n').filter((paragraph) => paragraph.trim());
  return (
    <div
      className={`text-large text-muted wrap-anywhere [&>p]:indent-4 [&>p+p]:pt-1.5 [&>p>*]:indent-0 ${hasLongWord(text) ? 'letters-apart' : ''}`}
    >
      {paragraphs.map((paragraph, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: paragraphs never move
        <p key={index}>{renderInline(paragraph)}</p>
      ))}
    </div>
  );
});
