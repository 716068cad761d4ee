import { cutIntoSections } from '../../components/ui/long-text';
import { GrowingRows } from '../card/growing-rows';
import { SlackText } from './slack-text';

/** About how high a section is. */
const SECTION_PX = 1200;
/** A long line may be cut after these characters, so that no mention, link or word is cut in half. */
export const LINE_CUTS = ['>', ' '];

/** The text of a message, with its line breaks. Sections of a long one are drawn as somebody scrolls to them. */
export const SlackMessageText = ({ text }: { text: string }) => (
  <div className="wrap-anywhere whitespace-pre-line">
    <GrowingRows
      step={1}
      rowPx={SECTION_PX}
      rows={cutIntoSections(text, LINE_CUTS).map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: sections never move
        <div key={index}>
          <SlackText text={section} />
        </div>
      ))}
    />
  </div>
);
