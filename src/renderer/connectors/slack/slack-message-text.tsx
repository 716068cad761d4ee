import { cutIntoSections } from '../../components/ui/long-text';
import { GrowingRows } from '../card/growing-rows';
import { SlackText } from './slack-text';

/** About how high one is. */
const SECTION_PX = 1200;
/** They end mentions, links and words, none of which is cut in half. */
export const LINE_CUTS = ['>', ' '];

/** A message with its line breaks. However long it is, it is drawn only as far as somebody scrolls. */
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
