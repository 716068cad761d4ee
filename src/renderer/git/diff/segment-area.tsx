import { memo } from 'react';
import { PlainTextArea } from '../../files/editor/plain-text-area';

interface SegmentAreaProps {
  label: string;
  /** The text area begins with it. From then on it belongs to `SegmentAreas`. */
  text: string;
  /** In letters. */
  columns: number;
  isReadOnly: boolean;
}

/** Lies over a segment's lines, so that people type on the letters in colour. */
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
