/*
 * Shows a text cut to three lines and measures it after layout to decide whether a button for the
 * rest is needed.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { hasLongWord } from '../../components/ui/long-word';
import { useWidth } from '../../components/ui/use-width';
import { TextToggle } from './text-toggle';

/** A description of at most three lines. A button shows the rest. */
export function PluginDescription({ text }: { text: string }) {
  const paragraph = useRef<HTMLParagraphElement>(null);
  // A new width breaks the lines differently, so it triggers another measurement.
  const width = useWidth(paragraph);
  const [isExpanded, setIsExpanded] = useState(false);
  const [isCut, setIsCut] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: measures the text in its place
  useLayoutEffect(() => {
    const { scrollHeight = 0, clientHeight = 0 } = paragraph.current ?? {};
    // The extra pixel allows for rounding. Once expanded, the text is no longer cut and this
    // becomes false, which is why the button also depends on `isExpanded`.
    setIsCut(scrollHeight > clientHeight + 1);
  }, [text, width, isExpanded]);
  return (
    <div>
      <p
        ref={paragraph}
        className={`text-large text-muted ${isExpanded ? '' : 'line-clamp-3'} ${hasLongWord(text) ? 'letters-apart' : ''}`}
      >
        {text}
      </p>
      {(isCut || isExpanded) && (
        <TextToggle isOn={isExpanded} onChange={setIsExpanded} className="mt-1">
          Read more
        </TextToggle>
      )}
    </div>
  );
}
