import { GrowingRows } from '../card/growing-rows';
import { SlackText } from './slack-text';

/** What the browser lays out in some two milliseconds. */
const SECTION_CHARS = 8000;
const SECTION_LINES_RE = /^(?:.*\n){1000}/;
const SECTION_PX = 1200;

/** A message with its line breaks. However long it is, it is drawn only as far as somebody scrolls. */
export const SlackMessageText = ({ text }: { text: string }) => (
  <div className="wrap-anywhere whitespace-pre-line">
    <GrowingRows
      step={1}
      rowPx={SECTION_PX}
      rows={cutIntoSections(text).map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: sections never move
        <div key={index}>
          <SlackText text={section} />
        </div>
      ))}
    />
  </div>
);

/** Cuts after a line break, or else where no mention, link or word is cut in half. */
export function cutIntoSections(text: string): string[] {
  const sections: string[] = [];
  for (let start = 0; start < text.length; ) {
    let section = text.slice(start, start + SECTION_CHARS);
    section = SECTION_LINES_RE.exec(section)?.[0] ?? section;
    if (start + section.length < text.length) {
      const end = ['\n', '>', ' '].map((last) => section.lastIndexOf(last) + 1).find((end) => end > 0);
      section = end ? section.slice(0, end) : section.replace(/[\uD800-\uDBFF]$/, ''); // no half character
    }
    sections.push(section);
    start += section.length;
  }
  return sections;
}
