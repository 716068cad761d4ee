import { memo, useState } from 'react';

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
  // A text area that is given a long text once it is in the page lays it out twice.
  const [firstText] = useState(text);
  return (
    <div className="absolute inset-y-0 right-0 left-(--gutter) overflow-clip">
      <div className="absolute inset-y-0 left-0 contain-strict" style={{ width: `${columns}ch` }}>
        {/* Outside of a form, the browser looks through the whole page at each letter, for what it could fill in. */}
        <form className="contents">
          <textarea
            aria-label={label}
            spellCheck={false}
            autoCapitalize="off"
            autoCorrect="off"
            readOnly={isReadOnly}
            defaultValue={firstText}
            className={`caret-highlight size-full resize-none overflow-hidden whitespace-pre text-transparent ${isReadOnly ? '-outline-offset-2' : 'outline-none'}`}
          />
        </form>
      </div>
    </div>
  );
});
