import { type ClipboardEvent, memo, useMemo } from 'react';
import { hasLongWord } from './long-word';
import { quickToDraw } from './quick-text';
import { withoutPlaces } from './revealed-text';

/** The browser lays out this many characters in about two milliseconds. */
const SECTION_CHARS = 8000;
const SECTION_LINES_RE = /^(?:.*\n){1000}/;

/**
 * Text as it was typed or pasted. However long it is, the browser lays out only what is near the view, while all of it can
 * be searched, selected and copied.
 */
export const LongText = memo(function LongText({ text }: { text: string }) {
  const sections = useMemo(() => cutIntoSections(quickToDraw(text)), [text]);
  return (
    <div onCopy={copyAsWritten} className="wrap-anywhere whitespace-pre-wrap">
      {sections.map((section, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: sections never move
          key={index}
          style={sections.length > 1 ? { containIntrinsicHeight: `auto ${countLines(section)}lh` } : undefined}
          className={`${sections.length > 1 ? '[content-visibility:auto]' : ''} ${hasLongWord(section) ? 'letters-apart' : ''}`}
        >
          {section}
        </div>
      ))}
    </div>
  );
});

/**
 * Cuts a text after line breaks, which then add no line of their own. A line that is too long is cut after the first of
 * `lineCuts` that it contains, or else anywhere.
 */
export function cutIntoSections(text: string, lineCuts: readonly string[] = []): string[] {
  const sections: string[] = [];
  for (let start = 0; start < text.length; ) {
    let section = text.slice(start, start + SECTION_CHARS);
    section = SECTION_LINES_RE.exec(section)?.[0] ?? section;
    if (start + section.length < text.length) {
      const end = ['\n', ...lineCuts].map((last) => section.lastIndexOf(last) + 1).find((end) => end > 0);
      section = end ? section.slice(0, end) : section.replace(/[\uD800-\uDBFF]$/, ''); // no half character
    }
    sections.push(section);
    start += section.length;
  }
  return sections;
}

/**
 * Estimates how many lines a section has on the screen: a long one wraps. With too low an estimate, too many sections
 * would seem to be near the view.
 */
const countLines = (section: string) => Math.max(section.split('\n').length - 1, Math.ceil(section.length / 200));

/** Copies the selected text as it is. The browser would add a line break for each section. */
export function copyAsWritten(event: ClipboardEvent) {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  if (!range || range.collapsed || !event.currentTarget.contains(range.commonAncestorContainer)) return;
  event.clipboardData.setData('text/plain', withoutPlaces(range.toString()));
  event.preventDefault();
}
