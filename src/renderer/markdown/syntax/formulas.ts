import type { PhrasingContent, Root } from 'mdast';
import type { Processor } from 'unified';
import { type BuildVisitor, visit } from 'unist-util-visit';
import { ADDRESS_END } from './addresses';
import { findFormulas, PRICE_RE } from './find-formulas';

/** Stand for signs that mean something else to the parser: an item of a list, a cell of a table, another formula. */
const STAND_INS = { '\n': '\v', '|': '\uFDD0', $: '\uFDD1' };

/** Stands before a formula that has a line of its own. */
const LARGE = '\\[';

const hideSigns = (text: string) => text.replace(/[\n|$]/g, (sign) => STAND_INS[sign as keyof typeof STAND_INS]);
const showSigns = (text: string) => text.replaceAll('\v', '\n').replaceAll('\uFDD0', '|').replaceAll('\uFDD1', '$');

/** Puts formulas between "$$", the one form that the parser knows, as they were written: "$$\(x\)$$". */
export function preprocessLatex(written: string) {
  const source = written.replace(PRICE_RE, hideSigns);
  const { formulas, isSettled } = findFormulas(source);
  let text = '';
  let copied = 0;
  for (const { start, end, isLarge } of formulas) {
    const formula = hideSigns(withoutQuote(source, start, end));
    text += `${source.slice(copied, start)}$$${isLarge ? LARGE : ''}${formula}$$`;
    copied = end;
    if (isLarge && /^[ \t]*\n---/.test(source.slice(end))) text += '\n'; // else the rule would make a heading of it
  }
  return { text: text + source.slice(copied), isSettled };
}

/** Returns the text between two places without the marks of the quote it stands in. */
function withoutQuote(source: string, start: number, end: number) {
  const text = source.slice(start, end);
  if (!text.includes('\n')) return text;
  const [marks = ''] = /^[ \t>]*>/.exec(source.slice(source.lastIndexOf('\n', start) + 1, start)) ?? [];
  return text.replaceAll(`\n${marks}`, '\n');
}

/** Returns prices as they were written, and formulas, too, where these turned out to be code or HTML. */
export const restoreFormulas = (text: string) =>
  showSigns(text.replace(/\$\$(?:\\\[)?((?:\\[([]|\uFDD1)[^$\n]*)\$\$/g, '$1')).replaceAll(ADDRESS_END, '');

/** Matches dollars in a formula. Those around a formula in words, as in "\text{if $x > 0$}", stay. */
const DOLLAR_RE = /\\text\w*\{(?:[^{}$]*\$[^$]*\$)+[^{}$]*\}|\\.|\$/gs;

/** Returns what the typesetter is given, which knows no dollars but those of words and prices. */
function bodyOf(formula: string) {
  const [marks = '', opener = ''] = /^(?:\\\[)?(\\[([]|\uFDD1{1,2})/.exec(formula) ?? [];
  const body = showSigns(formula.slice(marks.length, formula.length - opener.length)).trim();
  return body.replace(DOLLAR_RE, (found) => (found === '$' ? '\\$' : found));
}

/** Matches a formula that is indented by four spaces. The parser takes it for code, but models show code in fences. */
const INDENTED_RE = /^ *\$\$(\\\[[^$\n]*)\$\$$/;

/**
 * Gives formulas their signs back, and sets those large that have a line of their own. One between single dollars does
 * only when it is a whole paragraph and something follows: until then, the paragraph may still grow.
 */
export function remarkDisplayMath(this: Processor) {
  // All formulas stand within a line by now. Whatever else begins with "$$" is text, like a range of prices.
  this.data().micromarkExtensions?.push({ disable: { null: ['mathFlow'] } });
  return (tree: Root) => {
    let alone: PhrasingContent | undefined;
    const setSize: BuildVisitor<Root> = (node, index = 0, parent) => {
      const [, indented] = (node.type === 'code' && INDENTED_RE.exec(node.value)) || [];
      if (indented) Object.assign(node, { lang: 'math', value: bodyOf(indented) });
      if (node.type === 'paragraph' && node.children.length === 1 && parent?.type !== 'listItem')
        [alone] = node.children;
      if (node.type !== 'inlineMath') return;
      const isMarked = node.value.startsWith(LARGE);
      const isFollowed = Number(node.position?.end.offset) < Number(tree.position?.end.offset);
      const className = [isMarked || (node === alone && isFollowed) ? 'math-display' : 'math-inline'];
      node.value = bodyOf(node.value);
      node.data = { hName: 'code', hProperties: { className }, hChildren: [{ type: 'text', value: node.value }] };
      // Breaks on both sides tell the styles where text stands beside the formula.
      const siblings = isMarked && parent ? parent.children : [];
      const isText = (place: number) => (siblings[place]?.type ?? 'break') !== 'break';
      if (isText(index + 1)) siblings.splice(index + 1, 0, { type: 'break' });
      if (isText(index - 1)) siblings.splice(index, 0, { type: 'break' });
    };
    visit(tree, setSize, true); // backwards, since breaks come in before formulas
  };
}
