import { useEffect, useState } from 'react';
import { type CodeLines, type HighlightAnswer, type HighlightRequest, sectionsOf } from './highlighting';

type Sections = readonly CodeLines[];

interface HighlightedText {
  id: number;
  filename: string;
  /** What was last sent to be highlighted. */
  text: string | null;
  sections: Sections;
}

const REMEMBERED_TEXTS = 100;
/** In all texts together. The colours take about twenty bytes for each character. */
const REMEMBERED_CHARS = 500_000;

let lastId = 0;
/** Latest first. A row or tab that is shown again has its colours at once. */
let recent: HighlightedText[] = [];
let worker: Worker | undefined;
const views = new Map<number, (section: number, lines: CodeLines) => void>();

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
    request({ id: own.id, filename: own.filename, text });
  }, [own, text, isWanted]);

  useEffect(() => {
    if (isWanted || own.text === null) return;
    // Hundreds of texts can have been in view: what is there now goes first, and the others keep no more than they show.
    request({ id: own.id, filename: own.filename, text: null });
    const count = sectionsOf(text).length;
    if (own.sections.length <= count) return;
    own.sections = own.sections.slice(0, count);
    setSections(own.sections);
  }, [own, text, isWanted]);

  useEffect(() => {
    remember(own);
    let frame: number | undefined;
    views.set(own.id, (section, lines) => {
      own.sections = own.sections.toSpliced(section, 1, lines);
      frame ??= requestAnimationFrame(() => {
        frame = undefined;
        setSections(own.sections);
      });
    });
    return () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
      views.delete(own.id);
      request({ id: own.id, filename: own.filename, text: null });
    };
  }, [own]);

  return sections;
}

function recall(filename: string, text: string): HighlightedText {
  const known = recent.find((other) => other.filename === filename && other.text === text);
  return { id: ++lastId, filename, text: known ? text : null, sections: known?.sections ?? [] };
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

function request(message: HighlightRequest) {
  worker ??= startWorker();
  worker.postMessage(message);
}

function startWorker() {
  const started = new Worker(new URL('./highlight-worker.ts', import.meta.url), { type: 'module' });
  started.addEventListener('message', ({ data }: MessageEvent<HighlightAnswer>) => {
    if ('error' in data) console.error('[code] A text could not be highlighted:', data.error);
    else views.get(data.id)?.(data.section, data.lines);
  });
  started.addEventListener('error', ({ message }) => {
    console.error('[code] The highlighter failed:', message);
    started.terminate();
    worker = undefined; // the next text starts another
  });
  return started;
}
