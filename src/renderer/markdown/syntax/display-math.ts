import type { Root } from 'mdast';
import { visit } from 'unist-util-visit';

/** A formula with a paragraph of its own is set large. While the last line still grows, it may be the first word of it. */
export function remarkDisplayMath() {
  return (tree: Root) =>
    visit(tree, 'paragraph', ({ children, position }, _, parent) => {
      const [formula] = children;
      const isFollowed = Number(position?.end.offset) < Number(tree.position?.end.offset);
      if (children.length !== 1 || formula?.type !== 'inlineMath' || parent?.type === 'listItem' || !isFollowed) return;
      formula.data = { ...formula.data, hProperties: { className: ['math-display'] } };
    });
}
