import { isMemoryVfsPath } from '@vorn/gateway-api/memory-paths';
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
import { NoteLink } from './links/note-link';
import { BLOB_EMBED_PREFIX } from './syntax/blob-embeds';
import { CITE_CARD_PREFIX, CITE_PREFIX, splitCitePayload } from './syntax/citations';
import { FILE_REF_PREFIX } from './syntax/file-references';

/** How the parser begins the addresses of footnotes, and of the places that call them. */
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
      <div className="scroll-mask-x scroll-mask-auto overflow-x-auto rounded-[inherit]">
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
  if (isMemoryVfsPath(href)) {
    return (
      <NoteLink address={decoded(href)} label={hastText(node)}>
        {children}
      </NoteLink>
    );
  }
  return (
    <ExternalLink href={href} label={hastText(node)}>
      {children}
    </ExternalLink>
  );
}

/** The agent may write such a link itself, and wrongly. */
function decoded(spec: string) {
  try {
    return decodeURIComponent(spec);
  } catch {
    return spec;
  }
}

/** From the parser, formulas come as a kind of code. */
function InlineCode({ node, ...code }: Drawn<'code'>) {
  const [, size] = /math-(inline|display)/.exec(code.className ?? '') ?? [];
  if (size) return <Formula source={hastText(node)} isLarge={size === 'display'} />;
  return <code {...code} className="md-inline-code" />;
}

function FencedBlock({ node }: Drawn<'pre'>) {
  const code = node?.children.find((child) => child.type === 'element');
  const [, language] = /language-([\w+#-]+)/.exec(String(code?.properties.className ?? '')) ?? [];
  const source = hastText(code).replace(/\n$/, '');
  if (language === 'math') return <Formula source={source} isLarge />;
  const block = <CodeBlock {...(language && { language })}>{source}</CodeBlock>;
  return language === 'mermaid' ? <DiagramBlock code={source} fallback={block} /> : block;
}

/** From so many characters on, a text reads badly in a column as narrow as its longest word. */
const LONG_CELL_CHARS = 25;

function TableCell({ node, ...cell }: Drawn<'td'>) {
  return <td {...cell} className={hastText(node).length < LONG_CELL_CHARS ? undefined : 'long-cell'} />;
}

function MarkdownParagraph({ node, children, className }: Drawn<'p'>): ReactNode {
  const citeKeys = cardKeysFromParagraph(node);
  return citeKeys ? <EmbeddedReferenceCards citeKeys={citeKeys} /> : <p className={className}>{children}</p>;
}
