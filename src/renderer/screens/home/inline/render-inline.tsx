import type { ReactNode } from 'react';
import { CitationGroup } from '../../../markdown/citations/citation-group';
import { ProseLink } from './prose-link';
import { type InlinePart, scanInline } from './scan-inline';

/** Returns what a line of the briefing shows, piece by piece. */
export const renderInline = (text: string): ReactNode[] =>
  // biome-ignore lint/suspicious/noArrayIndexKey: pieces never move
  scanInline(text).map((part, index) => (part.type === 'text' ? part.text : <Marked key={index} part={part} />));

function Marked({ part }: { part: InlinePart }) {
  switch (part.type) {
    case 'bold':
      return <Em>{renderInline(part.text)}</Em>;
    case 'link':
      return <ProseLink href={part.target}>{renderInline(part.text)}</ProseLink>;
    case 'code':
      return <InlineCode>{part.text}</InlineCode>;
    case 'citation':
      return <LedeCitation citeKey={part.text} />;
  }
}

const Em = ({ children }: { children: ReactNode }) => <strong className="font-medium">{children}</strong>;

const InlineCode = ({ children }: { children: string }) => (
  <code className="bg-surface-active text-primary rounded-small box-decoration-clone px-1 font-mono text-[0.85em]">
    {children}
  </code>
);

const LedeCitation = ({ citeKey }: { citeKey: string }) => <CitationGroup citeIds={[citeKey]} />;
