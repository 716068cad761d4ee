import { memo, useRef } from 'react';
import { KeptSelection } from '../components/ui/kept-selection';
import { drawBlock, drawFootnotes } from './drawing';
import { ExternalImagesContext } from './images/markdown-image';
import type { MarkdownViewProps } from './markdown-view';
import { PlainWhenBroken } from './plain-when-broken';
import { type SplitText, splitMarkdownIntoBlocks } from './syntax/blocks';
import { restoreFileMarkers } from './syntax/file-references';
import {
  areSame,
  type BlockContent,
  definitionsIn,
  footnotesIn,
  keepIfSame,
  MarkdownBlock,
} from './syntax/markdown-block';
import { type Rewriting, rewriteMarkdown } from './syntax/rewriting';
import { useClearEnd } from './use-clear-end';
import { useGrown } from './use-grown';
import { useSteps } from './use-steps';
import './markdown.css';

/**
 * For each new word, React compares all sibling elements, and the browser lays them all out. So blocks are compared in
 * parts, and all but the first few parts have an element of their own.
 */
const PART_BLOCKS = 64;
const FLAT_PARTS = 3;

/**
 * Turns a text into elements: it is rewritten for the parser, cut into blocks, begun in steps, parsed and drawn. Each
 * stage reuses its last result, so that a new word costs no more than what it changes.
 */
export function MarkdownText({ text, renderExternalImages = false, softBreaks = false }: MarkdownViewProps) {
  const container = useRef<HTMLDivElement>(null);
  const clearText = useClearEnd(text);
  const rewriting = useGrown<Rewriting>((before) => rewriteMarkdown(clearText, before));
  const split = useGrown<SplitText>((before) => splitMarkdownIntoBlocks(rewriting.text, before));
  const begun = useSteps(split, container);
  const blocks = useGrown<MarkdownBlock[]>((before = []) =>
    begun.blocks.map((source, index) => {
      const block = before[index];
      return block?.source === source ? block : new MarkdownBlock(source, softBreaks ? 'soft' : 'hard', block);
    }),
  );

  const definitions = definitionsIn(blocks);
  const calls: string[] = [];
  const contents = blocks.map((block, index) => {
    const isDrawn = begun.isDrawn(index);
    const content = isDrawn || block.callsFootnotes(definitions) ? block.contentAmong(definitions, calls) : null;
    return isDrawn ? content : null;
  });
  const look = blocks.some(({ hasLongWord }) => hasLongWord) ? 'markdown-content letters-apart' : 'markdown-content';
  const footnotes = useGrown<BlockContent>((before) => keepIfSame(before, footnotesIn(blocks, calls)));
  return (
    <ExternalImagesContext value={renderExternalImages}>
      <div ref={container} className={look}>
        <KeptSelection>
          {inParts(contents).map((part, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: what grows keeps its place
            <Part key={index} contents={part} isFlat={index < FLAT_PARTS} />
          ))}
          {calls.length > 0 && <Footnotes content={footnotes} />}
        </KeptSelection>
      </div>
    </ExternalImagesContext>
  );
}

/** Draws a small text in advance, since code is slow when it runs for the first time. */
export function warmUp() {
  drawBlock(new MarkdownBlock('# a\n> b\n- **c** `d` [e](f)\n\n|g|\n|-|\n\n$$h$$', 'hard').contentAmong(new Map(), []));
}

type Contents = readonly (BlockContent | null)[];

const inParts = (contents: Contents): Contents[] =>
  Array.from({ length: Math.ceil(contents.length / PART_BLOCKS) }, (_, index) =>
    contents.slice(index * PART_BLOCKS, (index + 1) * PART_BLOCKS),
  );

const Part = memo(
  function Part({ contents, isFlat }: { contents: Contents; isFlat: boolean }) {
    // biome-ignore lint/suspicious/noArrayIndexKey: what grows keeps its place
    const blocks = contents.map((content, index) => content && <MarkdownBlockView key={index} content={content} />);
    return isFlat ? blocks : <div className="markdown-part">{blocks}</div>;
  },
  (before, { contents }) => areSame(before.contents, contents),
);

const MarkdownBlockView = memo(function MarkdownBlockView({ content }: { content: BlockContent }) {
  return (
    <PlainWhenBroken text={restoreFileMarkers(content.source).trimEnd()}>
      <Drawn content={content} draw={drawBlock} />
    </PlainWhenBroken>
  );
});

const Footnotes = memo(function Footnotes({ content }: { content: BlockContent }) {
  return (
    <PlainWhenBroken text="">
      <Drawn content={content} draw={drawFootnotes} />
    </PlainWhenBroken>
  );
});

/** A component of its own, so that `PlainWhenBroken` catches what `draw` throws. */
const Drawn = ({ content, draw }: { content: BlockContent; draw: typeof drawBlock }) => draw(content);
