import { useMemo } from 'react';
import { MarkdownView } from '../../markdown/markdown-view';
import { htmlishToMarkdown } from '../htmlish-to-markdown';

/** As much as GitHub takes. */
const MAX_CHARS = 65_536;

/** A description or comment, with its pictures. */
export function OutsideText({ text }: { text: string }) {
  const markdown = useMemo(() => htmlishToMarkdown(text.slice(0, MAX_CHARS)), [text]);
  return <MarkdownView text={markdown} renderExternalImages />;
}
