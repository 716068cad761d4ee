import { useEffect, useState } from 'react';
import { EditedLines } from '../../code/edited-lines';
import { drawInTurn } from '../../components/ui/draw-in-turn';
import type { TextSource } from '../../files/editor/typing-and-undo';
import { LiveLayout } from './live-layout';
import { SegmentAreas } from './segment-areas';

export interface OpenedDiff {
  newLines: EditedLines;
  oldLines: EditedLines;
  layout: LiveLayout;
  areas: SegmentAreas;
}

interface DiffTexts {
  filename: string;
  headText: string;
  source: TextSource;
}

/** In characters. Longer texts are opened in steps, between which the window can react. */
const MOST_AT_ONCE = 40_000;

/** Returns what a diff is drawn from, or null while that is being made from long texts. */
export function useOpenedDiff({ filename, headText, source }: DiffTexts): OpenedDiff | null {
  const [parts, setParts] = useState<Partial<OpenedDiff>>(() => {
    if (headText.length + source.getText().length > MOST_AT_ONCE) return {};
    let all: Partial<OpenedDiff> = {};
    while (!isOpened(all)) all = withNextPart(all, { filename, headText, source });
    return all;
  });
  useEffect(() => {
    if (isOpened(parts)) return;
    return drawInTurn(() => setParts(withNextPart(parts, { filename, headText, source })));
  }, [parts, filename, headText, source]);
  return isOpened(parts) ? parts : null;
}

const isOpened = (parts: Partial<OpenedDiff>): parts is OpenedDiff => parts.areas !== undefined;

function withNextPart(parts: Partial<OpenedDiff>, { filename, headText, source }: DiffTexts): Partial<OpenedDiff> {
  if (!parts.newLines) return { ...parts, newLines: linesOf(filename, source.getText()) };
  if (!parts.oldLines) return { ...parts, oldLines: linesOf(filename, headText) };
  const layout = new LiveLayout(headText, parts.newLines.getText());
  return { ...parts, layout, areas: new SegmentAreas(layout) };
}

function linesOf(filename: string, text: string): EditedLines {
  const lines = new EditedLines(filename);
  lines.setText(text);
  return lines;
}
