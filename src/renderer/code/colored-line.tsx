import { memo } from 'react';
import type { EditedLine } from './edited-lines';

/** A line of a text that is being edited, in which `useFindableLines` finds words. */
export const ColoredLine = memo(function ColoredLine({ line }: { line: EditedLine }) {
  return (
    <div data-line={line.id}>
      {line.tokens.map(({ text, color }, index) =>
        color ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a token is its place in the line
          <span key={index} style={{ color }}>
            {text}
          </span>
        ) : (
          text
        ),
      )}
      {'\n'}
    </div>
  );
});
