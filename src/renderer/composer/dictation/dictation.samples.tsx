/*
 * Renders the pill in its two visible states; idle would draw nothing.
 */
import { DictationPill } from './dictation-pill';

export const title = 'Dictation';

export default function DictationSamples() {
  return (
    <>
      <DictationPill state="listening" />
      <DictationPill state="transcribing" />
    </>
  );
}
