interface MarkdownViewProps {
  /** May still be growing. */
  text: string;
  /** Whether images may be loaded from other sites. */
  renderExternalImages?: boolean;
  /** Line breaks within a paragraph do not show. */
  softBreaks?: boolean;
}

export function MarkdownView({ text }: MarkdownViewProps) {
  return <div className="markdown-content whitespace-pre-wrap">{text}</div>;
}
