import { useMemo } from 'react';
import { MarkdownView } from '../../markdown/markdown-view';
import { cutProse } from '../../references/outside-record';
import { htmlishToMarkdown } from '../htmlish-to-markdown';

/** A description or comment, with its pictures. */
export function OutsideText({ text }: { text: string }) {
  const markdown = useMemo(() => htmlishToMarkdown(cutProse(text)), [text]);
  return <MarkdownView text={markdown} renderExternalImages />;
}
