import { plainTextOf } from '@vorn/client-core/text/text-form';
import { type ClipboardEvent, type CSSProperties, memo, type ReactNode, useMemo } from 'react';
import { KeptSelection } from '../components/ui/kept-selection';
import { copyAsWritten, LongText } from '../components/ui/long-text';
import { useNearViewport } from '../components/ui/near-viewport';
import { quickToDraw } from '../components/ui/quick-text';
import { type CodeLines, type CodeToken, HIGHLIGHT_MAX_CHARS, sectionsOf } from './highlighting';
import { useHighlighting } from './use-highlighting';

interface HighlightedCodeBlockProps {
  /** Its ending chooses the grammar. */
  filename: string;
  contents: string;
  lineNumbers?: boolean;
}

/** Code to read. While it grows, lines that have their colours keep them. */
export function HighlightedCodeBlock({ filename, contents, lineNumbers = false }: HighlightedCodeBlockProps) {
  const text = useMemo(() => withoutLastBreaks(plainTextOf(contents)), [contents]);
  const isPlain = text.length > HIGHLIGHT_MAX_CHARS;
  const [Code, tone] = isPlain ? [PlainCode, 'text-primary'] : [ColoredCode, 'text-muted'];
  return (
    <div
      onCopy={copyWithLongLines}
      className={`text-small py-2.5 pr-(--free-edge,12px) pl-3 font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap ${tone}`}
    >
      <Code key={filename} {...{ filename, text, lineNumbers }} />
    </div>
  );
}

interface CodeProps {
  text: string;
  lineNumbers: boolean;
  sectionColors?: readonly CodeLines[];
}

function ColoredCode({ filename, text, lineNumbers }: CodeProps & { filename: string }) {
  const [watched, isNear] = useNearViewport();
  const sectionColors = useHighlighting(filename, text, isNear);
  return (
    <div ref={watched}>
      <KeptSelection>
        <PlainCode {...{ text, lineNumbers, sectionColors }} />
      </KeptSelection>
    </div>
  );
}

function PlainCode({ text, lineNumbers, sectionColors = [] }: CodeProps) {
  let lineCount = 0;
  const sections = sectionsOf(text).map((section, index) => {
    const firstNumber = lineNumbers ? lineCount + 1 : null;
    lineCount += section.split('\n').length;
    // biome-ignore lint/suspicious/noArrayIndexKey: a section is its place in the text
    return <CodeSection key={index} text={section} firstNumber={firstNumber} colors={sectionColors[index]} />;
  });
  const digits = Math.max(2, String(lineCount).length);
  const gutter = lineNumbers ? `calc(${digits + 1}ch + 16px)` : '0px';
  return <div style={{ '--gutter': gutter } as CSSProperties}>{sections}</div>;
}

const LINE_PX = 18;

const CodeSection = memo(function CodeSection(props: { text: string; firstNumber: number | null; colors?: CodeLines }) {
  const { text, firstNumber, colors } = props;
  const lines = text.split('\n');
  const pieces: ReactNode[] = [];
  for (const [index, line] of lines.entries()) {
    const number = firstNumber !== null && <LineNumber key={`line ${index}`} value={firstNumber + index} />;
    addLine(pieces, number, line, colors?.[index]);
  }
  return (
    <div
      // Sections out of view are not laid out. A single section always is, so the height of short code is exact. The
      // first line can end early, to leave room for a button there.
      className="relative pl-(--gutter) not-only:[content-visibility:auto] first:before:float-right first:before:h-[18px] first:before:w-(--free-corner,0px)"
      style={{ containIntrinsicHeight: `auto ${lines.length * LINE_PX}px` }}
    >
      {/* The key rebuilds the span for its first colours: React takes longer to insert many pieces into an old one. */}
      <span key={colors ? 'colored' : 'plain'}>{pieces}</span>
    </div>
  );
});

/**
 * Stands in the padding to the left of the code, which wrapped lines leave free. It is outside of the text's flow: between
 * a box in the line and a long word, the browser would break the line.
 */
function LineNumber({ value }: { value: number }) {
  return (
    <span
      data-number={value}
      className="before:text-dim absolute -ml-(--gutter) w-(--gutter) pr-4 text-right before:content-[attr(data-number)]"
    />
  );
}

/**
 * Longer lines are laid out in parts. The browser takes some two milliseconds for one of this length, and half a second
 * for one of a megabyte.
 */
const LONG_LINE_CHARS = 8000;

export function addLine(pieces: ReactNode[], number: ReactNode, line: string, tokens?: readonly CodeToken[]) {
  if (line.length <= LONG_LINE_CHARS) {
    if (number) pieces.push(number);
    return addColored(pieces, `${quickToDraw(line)}\n`, tokens);
  }
  pieces.push(
    <div key={`long ${pieces.length}`} data-long-line>
      {number}
      <LongText text={`${line}\n`} />
    </div>,
  );
}

/** Long lines lie in parts, between which the browser would copy line breaks. Other code is copied with its colours. */
export function copyWithLongLines(event: ClipboardEvent) {
  if (event.currentTarget.querySelector('[data-long-line]')) copyAsWritten(event);
}

/** The tokens may be those of an earlier text. They are used up to the first one that no longer matches. */
function addColored(pieces: ReactNode[], line: string, tokens: readonly CodeToken[] = []) {
  let offset = 0;
  for (const { text, color } of tokens) {
    if (!line.startsWith(text, offset)) break;
    if (color) pieces.push(colored(text, color, pieces.length));
    else addPlain(pieces, text);
    offset += text.length;
  }
  addPlain(pieces, line.slice(offset));
}

const colored = (text: string, color: string, key: number) => (
  <span key={key} style={{ color }}>
    {text}
  </span>
);

/** Joins the text with plain text before it, since each piece is a node of the page. */
function addPlain(pieces: ReactNode[], text: string) {
  const last = pieces.at(-1);
  if (typeof last === 'string') pieces[pieces.length - 1] = last + text;
  else pieces.push(text);
}

function withoutLastBreaks(text: string) {
  let end = text.length;
  while (text[end - 1] === '\n') end--;
  return text.slice(0, end);
}
