import { memo, useLayoutEffect, useRef, useState } from 'react';
import { fillArea, PlainTextArea } from '../../files/editor/plain-text-area';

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
  const area = useRef<HTMLTextAreaElement>(null);
  const [firstText] = useState(text);
  useLayoutEffect(() => {
    if (area.current) fillArea(area.current, firstText);
  }, [firstText]);
  return (
    <div className="absolute inset-y-0 right-0 left-(--gutter) overflow-clip">
      <div className="absolute inset-y-0 left-0 contain-strict" style={{ width: `${columns}ch` }}>
        <PlainTextArea
          ref={area}
          aria-label={label}
          readOnly={isReadOnly}
          className={`text-transparent ${isReadOnly ? '-outline-offset-2' : 'outline-none'}`}
        />
      </div>
    </div>
  );
});
