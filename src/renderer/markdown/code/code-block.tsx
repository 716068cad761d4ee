interface CodeBlockProps {
  /** As it stands in the text, or absent. */
  language?: string;
  children: string;
}

export function CodeBlock({ children }: CodeBlockProps) {
  return <pre>{children}</pre>;
}
