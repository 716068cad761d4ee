import { useMemo } from 'react';
import { LongText } from '../../components/ui/long-text';
import { MarkdownView, type MarkdownViewProps } from '../../markdown/markdown-view';
import { cutProse } from '../../references/outside-record';
import { htmlishToMarkdown } from '../htmlish-to-markdown';
import { breakUpParagraphs } from './break-up-paragraphs';

/** Longer texts show without their markdown, for which the parser could take seconds. Nobody writes them for people. */
const MAX_LINE_CHARS = 8000;
const MAX_LINES = 3000;
const MANY_BLANK_LINES = /\n\s{100,}\n/g;

/** A description or comment, with its pictures. */
export function OutsideText({ text }: { text: string }) {
  const markdown = useMemo(() => htmlishToMarkdown(cutProse(text)), [text]);
  return <OutsideMarkdown text={markdown} renderExternalImages />;
}

/** Shows markdown that anybody may have written, so it must not be able to freeze the window. */
export function OutsideMarkdown({ text, ...look }: MarkdownViewProps) {
  const shown = useMemo(() => breakUpParagraphs(text.replace(MANY_BLANK_LINES, '\n\n')), [text]);
  const lines = shown.split('\n');
  if (lines.length <= MAX_LINES && lines.every(({ length }) => length <= MAX_LINE_CHARS))
    return <MarkdownView text={shown} {...look} />;
  return (
    <div className="markdown-content">
      <LongText text={shown} />
    </div>
  );
}
