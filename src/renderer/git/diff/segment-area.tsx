import { memo } from 'react';
import { PlainTextArea } from '../../files/editor/plain-text-area';

interface SegmentAreaProps {
  label: string;
  /** The text at first. Later changes come from `SegmentAreas`. */
  text: string;
  /** The width, in letters. */
  columns: number;
  isReadOnly: boolean;
}

/** The text area over a segment's lines. Its own text is transparent, so that people see the coloured lines below. */
export const SegmentArea = memo(function SegmentArea({ label, text, columns, isReadOnly }: SegmentAreaProps) {
  return (
    <div className="absolute inset-y-0 right-0 left-(--gutter) overflow-clip">
      <div className="absolute inset-y-0 left-0 contain-strict" style={{ width: `${columns}ch` }}>
        <PlainTextArea
          aria-label={label}
          readOnly={isReadOnly}
          text={text}
          className={`text-transparent ${isReadOnly ? '-outline-offset-2' : 'outline-none'}`}
        />
      </div>
    </div>
  );
});
