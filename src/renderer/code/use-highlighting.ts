import { useEffect, useState } from 'react';
import { highlight, newHighlightId, onColors } from './highlighter';
import { type CodeLines, sectionsOf } from './highlighting';

type Sections = readonly CodeLines[];

interface HighlightedText {
  id: number;
  filename: string;
  /** What was last sent to be highlighted. */
  text: string | null;
  sections: Sections;
}

const REMEMBERED_TEXTS = 100;
/** Limits the characters of all remembered texts together. Their colours take about twenty bytes for each. */
const REMEMBERED_CHARS = 500_000;

/** The texts highlighted last, the latest first. A row or tab that is shown again takes its colours from here. */
let recent: HighlightedText[] = [];

/**
 * Returns the colours of a text, section by section as they are found. After a change, a section keeps its old colours
 * until the new ones arrive. A worker finds them, since grammars take long to load and to run. Colours that are not
 * wanted yet are only there if they are known already.
 */
export function useHighlighting(filename: string, text: string, isWanted = true): Sections {
  const [own] = useState(() => recall(filename, text));
  const [sections, setSections] = useState(own.sections);

  useEffect(() => {
    if (!isWanted || (text === own.text && isWhole(own.sections, text))) return;
    own.text = text;
    highlight({ id: own.id, filename: own.filename, text });
  }, [own, text, isWanted]);

  useEffect(() => {
    if (isWanted || own.text === null) return;
    // Hundreds of texts can have scrolled out of view. They give up their place in the highlighter, and keep only the
    // colours of the lines that are still drawn.
    highlight({ id: own.id, filename: own.filename, text: null });
    const count = sectionsOf(text).length;
    if (own.sections.length <= count) return;
    own.sections = own.sections.slice(0, count);
    setSections(own.sections);
  }, [own, text, isWanted]);

  useEffect(() => {
    remember(own);
    let frame: number | undefined;
    const stop = onColors(own.id, (colored) => {
      if (!('section' in colored)) return;
      own.sections = own.sections.toSpliced(colored.section, 1, colored.lines);
      frame ??= requestAnimationFrame(() => {
        frame = undefined;
        setSections(own.sections);
      });
    });
    return () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
      stop();
      highlight({ id: own.id, filename: own.filename, text: null });
    };
  }, [own]);

  return sections;
}

function recall(filename: string, text: string): HighlightedText {
  const known = recent.find((other) => other.filename === filename && other.text === text);
  return { id: newHighlightId(), filename, text: known ? text : null, sections: known?.sections ?? [] };
}

function remember(latest: HighlightedText) {
  const others = recent.filter(({ sections }) => sections !== latest.sections);
  let chars = 0;
  recent = [latest, ...others].slice(0, REMEMBERED_TEXTS).filter(({ text }) => {
    chars += text?.length ?? 0;
    return chars <= REMEMBERED_CHARS;
  });
}

/** Whether all sections have their colours: a view can close before its text was highlighted to the end. */
function isWhole(sections: Sections, text: string) {
  const spell = (lines: CodeLines = []) => lines.map((line) => line.map((token) => token.text).join('')).join('\n');
  return sectionsOf(text).every((section, index) => section === spell(sections[index]));
}
