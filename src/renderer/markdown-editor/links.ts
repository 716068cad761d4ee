import { Extension } from '@tiptap/core';
import type { Node as PmNode } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { webOpener } from '../references/open-reference';

const ADDRESS = /\bhttps?:\/\/[^\s<>"`|]*[^\s<>"`|.,:;!?'*_~()[\]]/gi;

interface Place {
  start: number;
  end: number;
  href: string;
}

/** The places of addresses in each line. Lines keep their identity until they are edited, so none is searched twice. */
const places = new WeakMap<PmNode, readonly Place[]>();

function placesIn(line: PmNode): readonly Place[] {
  const known = places.get(line);
  if (known) return known;
  const found: Place[] = [];
  line.forEach((node, offset) => {
    if (!node.text || node.marks.some(({ type }) => type.name === 'link' || type.name === 'code')) return;
    for (const { 0: href, index } of node.text.matchAll(ADDRESS))
      found.push({ start: offset + index, end: offset + index + href.length, href });
  });
  places.set(line, found);
  return found;
}

/** Shows web addresses in the text as links. They stay text, so that editing one changes where it leads. */
export const BareLinks = Extension.create({
  name: 'bareLinks',
  addProseMirrorPlugins: () => [
    new Plugin<DecorationSet>({
      state: {
        init: (_, { doc }) => linksOf(doc),
        apply: (tr, links) => (tr.docChanged ? linksOf(tr.doc) : links),
      },
      props: {
        decorations(state) {
          return this.getState(state);
        },
      },
    }),
  ],
});

function linksOf(doc: PmNode) {
  const links: Decoration[] = [];
  doc.descendants((node, position) => {
    if (!node.isTextblock) return true;
    if (!node.type.spec.code)
      for (const { start, end, href } of placesIn(node))
        links.push(Decoration.inline(position + 1 + start, position + 1 + end, { nodeName: 'a', href }));
    return false;
  });
  return DecorationSet.create(doc, links);
}

/** A click opens a link only with Ctrl or Cmd, since it usually places the caret. */
export function openLink(_: unknown, event: MouseEvent) {
  const link = event.target instanceof Element && event.target.closest('a');
  if (!link) return false;
  event.preventDefault();
  if (event.metaKey || event.ctrlKey) webOpener(link.getAttribute('href') ?? '')?.();
  return true;
}
