import { CITATION_RUN_SOURCE, CITATION_TOKEN_SOURCE } from '@vorn/gateway-api/markers';
import type { Link, Paragraph, PhrasingContent, Root, RootContent, Text } from 'mdast';
import { visit } from 'unist-util-visit';
import { linkAt } from './replace-markers';

export const CITE_PREFIX = 'cite:';
export const CITE_CARD_PREFIX = 'cite-card:';

/** A piece of running text. It can be a link, since the parser makes links of keys that look like addresses. */
interface Atom {
  node: Text | Link;
  text: string;
}

/** Adjacent citations become one link. */
export function remarkCitations() {
  return (tree: Root) =>
    visit(tree, (node) => {
      if (!('children' in node)) return;
      if (!node.children.some((child) => child.type === 'text' && child.value.includes('⟦'))) return;
      node.children = replaceRuns(node.children);
    });
}

function replaceRuns<Node extends RootContent>(children: readonly Node[]): Node[] {
  const replaced: RootContent[] = [];
  let stretch: Atom[] = [];
  const endStretch = () => {
    replaced.push(...citationsIn(stretch));
    stretch = [];
  };
  for (const child of children) {
    const atom = asAtom(child);
    if (atom) stretch.push(atom);
    else {
      endStretch();
      replaced.push(child);
    }
  }
  endStretch();
  return replaced as Node[];
}

function asAtom(node: RootContent): Atom | null {
  if (node.type === 'text') return { node, text: node.value };
  const text = autolinkText(node);
  return node.type === 'link' && text !== null ? { node, text } : null;
}

/** The text of a link that the parser made of a bare address; null for anything else. */
export function autolinkText(node: RootContent) {
  if (node.type !== 'link' || node.children.length !== 1) return null;
  const [child] = node.children;
  if (child?.type !== 'text') return null;
  return ['', 'http://', 'https://', 'mailto:'].some((scheme) => node.url === scheme + child.value)
    ? child.value
    : null;
}

function citationsIn(atoms: readonly Atom[]): PhrasingContent[] {
  const text = atoms.map((atom) => atom.text).join('');
  const runs = text.includes('⟦') ? [...text.matchAll(new RegExp(CITATION_RUN_SOURCE, 'g'))] : [];
  if (runs.length === 0) return atoms.map(({ node }) => node);

  const pieces: PhrasingContent[] = [];
  let start = 0; // of the atom
  let run = runs.shift();
  for (const { node, text } of atoms) {
    const end = start + text.length;
    let from = start;
    while (run && run.index < end) {
      const runEnd = run.index + run[0].length;
      if (run.index >= start) {
        pieces.push(...cut(node, text, from - start, run.index - start));
        const keys = Array.from(run[0].matchAll(new RegExp(CITATION_TOKEN_SOURCE, 'g')), ([, key = '']) => key);
        pieces.push(linkAt(node, run.index - start, CITE_PREFIX + keys.map(encodeCiteKey).join(',')));
      }
      from = Math.min(runEnd, end);
      if (runEnd > end) break; // the run goes on in the next atom
      run = runs.shift();
    }
    pieces.push(...cut(node, text, from - start, text.length));
    start = end;
  }
  return pieces;
}

function cut(node: Text | Link, text: string, from: number, to: number): (Text | Link)[] {
  if (from >= to) return [];
  return from === 0 && to === text.length ? [node] : [{ type: 'text', value: text.slice(from, to) }];
}

/** A paragraph of nothing but citations becomes cards. */
export function remarkReferenceCards() {
  return (tree: Root) =>
    visit(tree, 'paragraph', (paragraph: Paragraph) => {
      const citations = paragraph.children.filter(isCiteLink);
      if (!paragraph.children.every((child) => isCiteLink(child) || isBlankChild(child))) return;
      for (const link of citations) link.url = CITE_CARD_PREFIX + link.url.slice(CITE_PREFIX.length);
    });
}

const isCiteLink = (node: PhrasingContent): node is Link => node.type === 'link' && node.url.startsWith(CITE_PREFIX);

const isBlankChild = (node: PhrasingContent) =>
  node.type === 'break' || (node.type === 'text' && node.value.trim() === '');

export const encodeCiteKey = (key: string) => key.replaceAll('%', '%25').replaceAll(',', '%2C');

export const splitCitePayload = (payload: string) =>
  payload.split(',').map((key) => key.replaceAll('%2C', ',').replaceAll('%25', '%'));
