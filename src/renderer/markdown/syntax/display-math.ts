import type { Root } from 'mdast';
import { visit } from 'unist-util-visit';

/**
 * Sets a formula large when it is a whole paragraph and something follows: until then, the paragraph may still grow.
 */
export function remarkDisplayMath() {
  return (tree: Root) =>
    visit(tree, 'paragraph', ({ children, position }, _, parent) => {
      const [formula] = children;
      const isFollowed = Number(position?.end.offset) < Number(tree.position?.end.offset);
      if (children.length !== 1 || formula?.type !== 'inlineMath' || parent?.type === 'listItem' || !isFollowed) return;
      formula.data = { ...formula.data, hProperties: { className: ['math-display'] } };
    });
}
