import { beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { loadMarkdown, MarkdownView } from './markdown-view';
import { selectedText } from './selected-text';
import '../styles/app.css';

beforeAll(loadMarkdown);

const steps = '3. **Open** it\n   - `a`\n   - $b$ c\n\n     d\n4. Close it\n\nend';

test.each([
  [
    'Speed $A_i$ and phase\n\n$$\nh(t) = \\sum_i x\n$$\n\nend',
    '',
    'Speed $A_i$ and phase\n\n$$h(t) = \\sum_i x$$\n\nend',
  ],
  ['$$x^2$$', '', '$$x^2$$'],
  [steps, '', '3. Open it\n   - a\n   - $b$ c\nd\n\n4. Close it\nend'],
  [steps, 'pen…d', 'pen it\n- a\n- $b$ c\nd'],
  [steps, 'a…Clo', '- a\n- $b$ c\nd\n\n4. Clo'],
  [steps, 'Close it', 'Close it'],
  ['- `npm test`', '', 'npm test'],
])('of %j, "%s" is selected with its formulas and marks', async (text, part, expected) => {
  const { container } = await render(<MarkdownView text={text} />);
  const view = container.querySelector('.markdown-content') as HTMLElement;
  const drawn = view.innerHTML;
  const selection = getSelection() as Selection;
  selection.selectAllChildren(view);
  if (part)
    selection.setBaseAndExtent(
      ...placeIn(view, part.replace(/.*…/, ''), true),
      ...placeIn(view, part.replace(/….*/, '')),
    );
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  expect(selectedText()).toBe(expected);
  expect(view.innerHTML).toBe(drawn);
  expect(selection.anchorNode).toBe(anchorNode);
  expect([selection.anchorOffset, selection.focusOffset]).toEqual([anchorOffset, focusOffset]);
  expect(selection.focusNode).toBe(focusNode);
});

/** Returns where these words begin, or end. */
function placeIn(view: Element, words: string, isEnd = false): [Node, number] {
  const texts = document.createTreeWalker(view, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const start = String(texts.currentNode.nodeValue).indexOf(words);
    if (start >= 0) return [texts.currentNode, start + (isEnd ? words.length : 0)];
  }
  throw new Error(`There is no "${words}".`);
}
