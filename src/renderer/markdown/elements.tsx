import type { Element } from 'hast';
import type { Components } from 'hast-util-to-jsx-runtime';
import type { ComponentProps, ReactNode } from 'react';
import { CodeBlock } from '../code/code-block';
import { DiagramBlock } from '../code/diagram-block';
import { InlineBlobEmbed } from './blobs/inline-blob-embed';
import { CitationGroup } from './citations/citation-group';
import { EmbeddedReferenceCards } from './citations/embedded-reference-cards';
import { cardKeysFromParagraph, hastText } from './element-tree';
import { Formula } from './formulas/formula';
import { MarkdownImage } from './images/markdown-image';
import { ExternalLink } from './links/external-link';
import { FileReferenceLink } from './links/file-reference-link';
import { FootnoteLink } from './links/footnote-link';
import { BLOB_EMBED_PREFIX } from './syntax/blob-embeds';
import { CITE_CARD_PREFIX, CITE_PREFIX, splitCitePayload } from './syntax/citations';
import { FILE_REF_PREFIX } from './syntax/file-references';

/** The parser's prefix for links to footnotes, and for links from there back to the text. */
const FOOTNOTE_PREFIX = '#user-content-';

/** What draws an element of the text. All others are drawn as they are, and styled in markdown.css. */
export const MARKDOWN_COMPONENTS: Partial<Components> = {
  a: MarkdownLink,
  code: InlineCode,
  img: ({ src, alt }) => <MarkdownImage src={src} alt={alt} />,
  input: () => null,
  p: MarkdownParagraph,
  pre: FencedBlock,
  table: ({ node: _, ...table }) => (
    <div className="table-frame scroll-frame">
      <div className="scroll-mask-x overflow-x-auto rounded-[inherit]">
        <table {...table} />
      </div>
    </div>
  ),
  td: TableCell,
};

type Drawn<Tag extends keyof React.JSX.IntrinsicElements> = ComponentProps<Tag> & { node?: Element | undefined };

function MarkdownLink({ href, node, children, ...anchor }: Drawn<'a'>) {
  const after = (prefix: string) => (href?.startsWith(prefix) ? href.slice(prefix.length) : undefined);
  const spec = after(FILE_REF_PREFIX);
  if (spec !== undefined) return <FileReferenceLink spec={decoded(spec)} />;
  const blobId = after(BLOB_EMBED_PREFIX);
  if (blobId !== undefined) return <InlineBlobEmbed blobId={blobId} />;
  const citations = after(CITE_PREFIX) ?? after(CITE_CARD_PREFIX);
  if (citations !== undefined) return <CitationGroup citeIds={splitCitePayload(citations)} />;
  if (href?.startsWith(FOOTNOTE_PREFIX)) {
    return (
      <FootnoteLink {...anchor} href={href}>
        {children}
      </FootnoteLink>
    );
  }
  return (
    <ExternalLink href={href} label={hastText(node)}>
      {children}
    </ExternalLink>
  );
}

/** Decodes an address. One that the agent wrote itself may be encoded wrongly, and stays as it is. */
function decoded(spec: string) {
  try {
    return decodeURIComponent(spec);
  } catch {
    return spec;
  }
}

/** Draws code within a line, and formulas: the parser returns these as code with a class of their own. */
function InlineCode({ node, ...code }: Drawn<'code'>) {
  const [, size] = /math-(inline|display)/.exec(code.className ?? '') ?? [];
  if (size) return <Formula source={hastText(node)} isLarge={size === 'display'} />;
  return <code {...code} className="md-inline-code" />;
}

function FencedBlock({ node }: Drawn<'pre'>) {
  const code = node?.children.find((child) => child.type === 'element');
  const [, language] = /language-([\w+#-]+)/.exec(String(code?.properties.className ?? '')) ?? [];
  const source = hastText(code).replace(/\n$/, '');
  if (language === 'math') {
    return (
      <p>
        <Formula source={source} isLarge />
      </p>
    );
  }
  const block = <CodeBlock {...(language && { language })}>{source}</CodeBlock>;
  return language === 'mermaid' ? <DiagramBlock code={source} fallback={block} /> : block;
}

/** Cells with this many characters or more get a minimum width. Others can be as narrow as their longest word. */
const LONG_CELL_CHARS = 25;

/** Matches amounts and dates, such as "1 200", "4.1 m" and "3 May 2027", which stay on one line. */
const AMOUNT_RE = /^(?=.*\d).{1,12}$/;

function TableCell({ node, ...cell }: Drawn<'td'>) {
  const text = hastText(node);
  const className = text.length < LONG_CELL_CHARS ? AMOUNT_RE.test(text) && 'whitespace-nowrap' : 'long-cell';
  return <td {...cell} className={className || undefined} />;
}

function MarkdownParagraph({ node, children, className }: Drawn<'p'>): ReactNode {
  const citeKeys = cardKeysFromParagraph(node);
  return citeKeys ? <EmbeddedReferenceCards citeKeys={citeKeys} /> : <p className={className}>{children}</p>;
}
